/** Elements that stand in lines of their own; tables are none of them. */
export const blockTags: ReadonlySet<string> = new Set(
  'address article blockquote dd div dl dt figcaption figure footer h1 h2 h3 h4 h5 h6 header li main ol p pre section tr ul'.split(
    ' ',
  ),
);
