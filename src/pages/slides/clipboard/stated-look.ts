// What text says of itself, without what it only has from the shape in which it stands: so it fits where it is pasted.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { CharacterLook, OwnCharacters, OwnParagraph, SlideTextLine } from '#drawing/model/text.ts';
import { fixedLook } from '#pptx/edit/text/fixed-look.ts';

/** The values that go unless the text states them itself. */
const ofCharacters: { readonly [Part in keyof OwnCharacters]-?: readonly string[] } = {
  fontSize: ['fontSize'],
  fontName: ['fontName', 'themeFontKind', 'themeFontResolved'],
  bold: ['bold'],
  italic: ['italic'],
  underline: ['underline', 'underlineStyle'],
  caps: ['allCaps', 'smallCaps'],
  kerning: ['kerningMinPt', 'effectiveKerningMinPt'],
  color: ['color', 'themeColor'],
  fill: ['textNoFill', 'textGradientFill', 'textPatternFill', 'textPictureFill'],
  outline: ['textOutlineColor', 'textOutlineGradient', 'textOutlineWidthPt', 'textOutlineDash'],
};

const margins = { marginLeft: ['marginLeftPt'], indent: ['indentPt'] };
const ofParagraphs: { readonly [Part in keyof OwnParagraph]?: readonly string[] } = {
  align: ['align'],
  lineSpacing: ['lineSpacingPt', 'lineSpacingPct'],
  spaceBefore: ['spaceBeforePt', 'spaceBeforePct'],
  spaceAfter: ['spaceAfterPt', 'spaceAfterPct'],
};

function stated<Look extends { readonly own?: object }>(
  look: Look,
  parts: Readonly<Record<string, readonly string[]>>,
): Look {
  const own = (look.own ?? {}) as Readonly<Record<string, true>>;
  const inherited = Object.entries(parts).flatMap(([part, keys]) => (own[part] ? [] : keys));
  // Which stored run it was means nothing elsewhere.
  const gone = new Set([...inherited, '_sourceRunIndex', 'inherited']);
  return Object.fromEntries(Object.entries(look).filter(([key]) => !gone.has(key))) as Look;
}

/** Bullets stay, since a list is one wherever it goes, and so do the margins of its items. */
export function statedLines(lines: readonly SlideTextLine[]): readonly SlideTextLine[] {
  return lines.map(line => {
    const isItem = Boolean(line.bulletChar ?? line.bulletNumberingFormat);
    return {
      ...stated(line, { ...ofCharacters, ...ofParagraphs, ...(!isItem && margins) }),
      runs: line.runs.map(run => stated(run, ofCharacters)),
    };
  });
}

/** A copied paragraph, which tells also how it looked where it stood. */
export interface CopiedLine extends SlideTextLine {
  readonly atSource?: SlideTextLine;
}

/** `colors` are those of the theme there. */
export const withSourceLooks = (
  lines: readonly SlideTextLine[],
  colors: ColorsBySlot,
): readonly CopiedLine[] =>
  statedLines(lines).map((line, index) => {
    const { runs, ...paragraph } = lines[index]!;
    const whole = { ...stated(paragraph, {}), runs: runs.map(run => stated(run, {})) };
    return { ...line, atSource: fixedLook(whole, colors) };
  });

/** As it says of itself, or as it looked at its source; its pictures are those that came along. */
export function lineToPaste({ atSource, ...line }: CopiedLine, keepsLook: boolean): SlideTextLine {
  if (!keepsLook || !atSource) return line;
  const { bulletImageData, bulletImageRId: _, ...paragraph } = atSource;
  return {
    ...paragraph,
    ...(line.bulletImageData && { bulletImageData: line.bulletImageData }),
    runs: atSource.runs.map(({ textPictureFill: __, ...run }, index) => {
      const { textPictureFill } = line.runs[index] ?? {};
      return { ...run, ...(textPictureFill && { textPictureFill }) };
    }),
  };
}

/** A picture among letters without its slide's name for it, which leads elsewhere on others. */
export function withoutRelationship<Look extends CharacterLook>(look: Look): Look {
  if (!look.textPictureFill) return look;
  const { rId: _, svgRelationshipId: __, ...textPictureFill } = look.textPictureFill;
  return { ...look, textPictureFill };
}

/** Lines with the pictures of bullets and letters inside them; `load` gives one by its name in the presentation. */
export function withPictures(
  lines: readonly SlideTextLine[],
  load: (key: string) => Promise<string | undefined>,
): Promise<readonly SlideTextLine[]> {
  const filled = async <Look extends CharacterLook>(look: Look): Promise<Look> => {
    const { textPictureFill, ...plain } = withoutRelationship(look);
    const imageData = textPictureFill?.imageData && (await load(textPictureFill.imageData));
    if (!textPictureFill || !imageData) return plain as Look;
    const { imageContentType: _, ...fill } = textPictureFill;
    return { ...plain, textPictureFill: { ...fill, imageData } } as unknown as Look;
  };
  return Promise.all(
    lines.map(async line => {
      const { bulletImageData, bulletImageRId: _, bulletImageContentType: __, ...plain } = await filled(line);
      const picture = bulletImageData && (await load(bulletImageData));
      const runs = await Promise.all(line.runs.map(filled));
      return { ...plain, ...(picture && { bulletImageData: picture }), runs };
    }),
  );
}
