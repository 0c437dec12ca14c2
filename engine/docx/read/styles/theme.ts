// The parts of the document's theme that text takes: its colors and its fonts by script.
import { remembered, rememberedPairs } from '#core/lists/remembered.ts';
import { attr, attrIfAny, child, childElements, children, type XmlNode } from '#core/xml/node.ts';
import { themeColorSlots } from '#drawing/theme/theme-scheme.ts';

export interface WordTheme {
  /** Dark 1, light 1, dark 2, light 2, accents 1 to 6, link, followed link: six hexadecimal digits each. */
  readonly colors: readonly string[];
  readonly major: string;
  readonly minor: string;
  /** Empty where the theme leaves the face to the document's language. */
  readonly majorEastAsia: string;
  readonly minorEastAsia: string;
  readonly majorComplex: string;
  readonly minorComplex: string;
  /** Faces by script, such as `Jpan`. */
  readonly majorScripts: Readonly<Record<string, string>>;
  readonly minorScripts: Readonly<Record<string, string>>;
  /** The document's East Asian language. */
  readonly eastAsiaLanguage?: string;
}

const defaultTheme: WordTheme = {
  colors: [
    '000000',
    'FFFFFF',
    '44546A',
    'E7E6E6',
    '4472C4',
    'ED7D31',
    'A5A5A5',
    'FFC000',
    '5B9BD5',
    '70AD47',
    '0563C1',
    '954F72',
  ],
  major: 'Calibri Light',
  minor: 'Calibri',
  majorEastAsia: '',
  minorEastAsia: '',
  majorComplex: '',
  minorComplex: '',
  majorScripts: {},
  minorScripts: {},
};

/** A theme part's record, made once for each tree; the usual theme for a document without one. */
export function readTheme(root: XmlNode | undefined): WordTheme {
  return root === undefined ? defaultTheme : themeOf(root);
}

const themeOf = remembered((root: XmlNode): WordTheme => {
  const elements = child(root, 'themeElements');
  const scheme = child(elements, 'clrScheme');
  const fonts = child(elements, 'fontScheme');
  const major = child(fonts, 'majorFont');
  const minor = child(fonts, 'minorFont');
  const face = (font: XmlNode | undefined, name: string) => attr(child(font, name), 'typeface').trim();
  return {
    colors: themeColorSlots.map((slot, index) => {
      const color = childElements(child(scheme, slot))[0];
      return attrIfAny(color, 'lastClr') ?? attrIfAny(color, 'val') ?? defaultTheme.colors[index]!;
    }),
    major: face(major, 'latin') || defaultTheme.major,
    minor: face(minor, 'latin') || defaultTheme.minor,
    majorEastAsia: face(major, 'ea'),
    minorEastAsia: face(minor, 'ea'),
    majorComplex: face(major, 'cs'),
    minorComplex: face(minor, 'cs'),
    majorScripts: scriptFaces(major),
    minorScripts: scriptFaces(minor),
  };
});

function scriptFaces(font: XmlNode | undefined): Readonly<Record<string, string>> {
  return Object.fromEntries(
    children(font, 'font').map(each => [attr(each, 'script'), attr(each, 'typeface')]),
  );
}

const themeFor = rememberedPairs(
  (theme: WordTheme, eastAsiaLanguage: string): WordTheme => Object.freeze({ ...theme, eastAsiaLanguage }),
);

/** The theme of a document whose East Asian text is in `language`; the same record on every call. */
export const wordTheme = (theme: WordTheme, language: string | undefined): WordTheme =>
  language ? themeFor(theme, language) : theme;
