/** The URL from which the page loads this file of the library. */
declare module 'wasm-media-encoders/wasm/mp3?url' {
  const address: string;
  export default address;
}
