/** Files that the build puts into the program as texts. */
declare module '*.html?raw' {
  const text: string;
  export default text;
}

declare module '*.woff2?inline' {
  /** A data address. */
  const address: string;
  export default address;
}
