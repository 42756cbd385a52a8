/** The address under which the page finds a file of a library. */
declare module 'wasm-media-encoders/wasm/mp3?url' {
  const address: string;
  export default address;
}
