/** Style sheets that the bundler reads: of a module it gives the names of the classes. */
declare module '*.module.css' {
  const classNames: Readonly<Record<string, string>>;
  export default classNames;
}
declare module '*.css' {}
