// How wide text is where there are no fonts to ask: whoever reads a diagram has none at hand.

/** Letters of the sans serif that most diagrams use, by their width in hundredths of the font size. */
const letters: Readonly<Record<number, string>> = {
  23: " 'iljI.,:;`",
  31: '-[](){}fJt!',
  35: 'r',
  40: '"/\\sz',
  43: 'cLx',
  46: '?|FSgkvyZ',
  49: 'aETY',
  51: '#$*+0123456789<=>^_~eKPX',
  53: 'BCRbdhnopqu',
  58: 'AV',
  63: 'DGHU',
  66: 'NOQ',
  70: '%&w',
  80: 'm',
  88: '@MW',
};

const widths = new Map(
  Object.entries(letters).flatMap(([width, group]) =>
    [...group].map(letter => [letter, Number(width) / 100]),
  ),
);

/** In parts of the font size. */
export function widthOf(text: string): number {
  let width = 0;
  for (const letter of text) width += widths.get(letter) ?? (letter > '\u2e80' ? 1 : 0.5);
  return width;
}
