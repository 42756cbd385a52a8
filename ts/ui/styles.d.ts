/** Style sheets that are imported as modules. A CSS module exports the names of its classes. */
declare module '*.module.css' {
  const classNames: Readonly<Record<string, string>>;
  export default classNames;
}
declare module '*.css' {}
