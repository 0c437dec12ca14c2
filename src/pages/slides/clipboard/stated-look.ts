// What text says of itself, without what it only has from the shape in which it stands: so it fits where it is pasted.
import type { ExplicitMarks, ParagraphMarks, SlideTextLine } from '#drawing/model/text.ts';

/** The values that go when a mark isn't set. */
const ofCharacters: { readonly [Mark in keyof ExplicitMarks]-?: readonly string[] } = {
  _fontSizeExplicit: ['fontSize'],
  _fontNameExplicit: ['fontName', 'themeFontKind', 'themeFontResolved'],
  _boldExplicit: ['bold'],
  _italicExplicit: ['italic'],
  _underlineExplicit: ['underline', 'underlineStyle'],
  _capsExplicit: ['allCaps', 'smallCaps'],
  _kerningExplicit: ['kerningMinPt', 'effectiveKerningMinPt'],
  _colorExplicit: ['color', 'themeColor'],
  _textFillExplicit: ['textNoFill', 'textGradientFill', 'textPatternFill', 'textPictureFill'],
  _textOutlineExplicit: ['textOutlineColor', 'textOutlineGradient', 'textOutlineWidthPt', 'textOutlineDash'],
};

const ofParagraphs: { readonly [Mark in keyof ParagraphMarks]?: readonly string[] } = {
  _alignExplicit: ['align'],
  _marginLeftExplicit: ['marginLeftPx'],
  _indentExplicit: ['indentPx'],
  _lineSpacingExplicit: ['lineSpacingPt', 'lineSpacingPct'],
  _spaceBeforeExplicit: ['spaceBeforePt', 'spaceBeforePct'],
  _spaceAfterExplicit: ['spaceAfterPt', 'spaceAfterPct'],
};

function stated<Look extends object>(look: Look, marks: Readonly<Record<string, readonly string[]>>): Look {
  const record = look as Record<string, unknown>;
  const inherited = Object.entries(marks).flatMap(([mark, keys]) => (record[mark] ? [] : keys));
  // Which stored run it was means nothing elsewhere.
  const gone = new Set([...inherited, '_sourceRunIndex', '_levelMarginsPx', 'inheritedAlign']);
  return Object.fromEntries(Object.entries(record).filter(([key]) => !gone.has(key))) as Look;
}

/** Bullets stay, since a list is one wherever it goes. */
export function statedLines(lines: readonly SlideTextLine[]): readonly SlideTextLine[] {
  return lines.map(line => {
    const isItem = Boolean(line.bulletChar ?? line.bulletNumberingFormat);
    const { _marginLeftExplicit: _, _indentExplicit: __, ...marks } = ofParagraphs;
    return {
      ...stated(line, { ...ofCharacters, ...(isItem ? marks : ofParagraphs) }),
      runs: line.runs.map(run => stated(run, ofCharacters)),
    };
  });
}
