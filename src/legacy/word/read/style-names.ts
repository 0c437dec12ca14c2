// The styles that every Word file knows, by their numbers. Older files name them in the language of their program.

const names = [
  'Normal',
  ...Array.from({ length: 9 }, (_, index) => `heading ${index + 1}`),
  ...Array.from({ length: 9 }, (_, index) => `index ${index + 1}`),
  ...Array.from({ length: 9 }, (_, index) => `toc ${index + 1}`),
  ...`Normal Indent|footnote text|annotation text|header|footer|index heading|caption|table of figures
envelope address|envelope return|footnote reference|annotation reference|line number|page number
endnote reference|endnote text|table of authorities|macro|toa heading|List|List Bullet|List Number
List 2|List 3|List 4|List 5|List Bullet 2|List Bullet 3|List Bullet 4|List Bullet 5
List Number 2|List Number 3|List Number 4|List Number 5|Title|Closing|Signature|Default Paragraph Font
Body Text|Body Text Indent|List Continue|List Continue 2|List Continue 3|List Continue 4|List Continue 5
Message Header|Subtitle|Salutation|Date|Body Text First Indent|Body Text First Indent 2|Note Heading
Body Text 2|Body Text 3|Body Text Indent 2|Body Text Indent 3|Block Text|Hyperlink|FollowedHyperlink
Strong|Emphasis|Document Map|Plain Text|E-mail Signature|HTML Top of Form|HTML Bottom of Form
Normal (Web)|HTML Acronym|HTML Address|HTML Cite|HTML Code|HTML Definition|HTML Keyboard
HTML Preformatted|HTML Sample|HTML Typewriter|HTML Variable|Normal Table|annotation subject|No List`.split(
    /[|\n]/,
  ),
];

/** Nothing for a style that people made. */
export const builtInName = (number: number): string | undefined => names[number];

const usualIds: Readonly<Record<string, string>> = {
  'Normal Table': 'TableNormal',
  'annotation text': 'CommentText',
  'annotation reference': 'CommentReference',
  'annotation subject': 'CommentSubject',
};

/** The id that documents of today give a style of that name; another style may have the same. */
export function styleId(name: string): string {
  const id = name
    .replace(/^(toc|toa) /, found => found.toUpperCase())
    .replace(/(^|\s)\p{Ll}/gu, letter => letter.toUpperCase())
    .replace(/[^\p{L}\p{N}_-]/gu, '');
  return usualIds[name] ?? (id || 'Style');
}
