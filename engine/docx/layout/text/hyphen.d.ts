// The package comes without types; every language is a module of this form.
declare module 'hyphen/*' {
  const patterns: {
    readonly hyphenateSync: (text: string, options?: { readonly hyphenChar?: string }) => string;
  };
  export default patterns;
}
