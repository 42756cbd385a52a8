/** The URL of the MP3 encoder's WebAssembly file. */
declare module 'wasm-media-encoders/wasm/mp3?url' {
  const address: string;
  export default address;
}
