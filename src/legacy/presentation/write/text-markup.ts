// Texts of slides in the markup of today.
import { serialize } from '#core/lossless/node.ts';
import { makeColorElement } from '#drawing/write/color.ts';
import { dateFieldText } from '#formats/dates/date-field-text.ts';
import type { PptRecord } from '#legacy/presentation/read/records.ts';
import type { PptText, TextParagraph, TextRun } from '#legacy/presentation/read/text.ts';
import type {
  BulletLook,
  CharacterLook,
  LevelLook,
  ParagraphLook,
  Spacing,
} from '#legacy/presentation/read/text-looks.ts';
import { allowed, attributes, attributeText, contentText } from '#legacy/shared/markup.ts';

/** The id of the relationship to a bullet's picture; nothing when it can't be read. */
export type BulletPicture = (number: number) => string | undefined;

/** What the text of a part needs of it. */
export interface TextWriting {
  /** The style of a kind of text, by levels. */
  readonly styleOf: (kind: number) => readonly LevelLook[];
  /** A new id for a field. */
  readonly fieldId: () => string;
  /** What a click on a stretch of text does, as an element; nothing when it leads nowhere. */
  readonly click: (action: PptRecord) => string;
  readonly bulletPicture: BulletPicture;
}

/**
 * Limits first and rounds afterwards; with whole bounds the result can't leave the range.
 */
const between = (value: number, low: number, high: number) =>
  Math.round(Math.min(high, Math.max(low, value)));
/**
 * Upper bound of margins, tab positions and the default tab; an indent may also go as far below
 * zero.
 */
const widest = 51_206_400;

const color = (text: string) => serialize(makeColorElement(text));

/**
 * Percents are rounded to whole ones before they become thousandths, so 20 gives 20000. Points are
 * multiplied first, which keeps hundredths: 6.25 gives 625.
 */
function spacingXml(name: string, spacing: Spacing | undefined): string {
  if (!spacing) return '';
  const value =
    'percent' in spacing
      ? `<a:spcPct val="${between(spacing.percent, 0, 13_200) * 1000}"/>`
      : `<a:spcPts val="${between(spacing.points * 100, 0, 158_400)}"/>`;
  return `<a:${name}>${value}</a:${name}>`;
}

/**
 * Null says that the bullet takes the color of the text, which has to be written to override a
 * color from the level. Undefined writes nothing, so the level's color holds.
 */
const bulletColorXml = (wanted: BulletLook['color']): string =>
  wanted === null ? '<a:buClrTx/>' : wanted ? `<a:buClr>${color(wanted)}</a:buClr>` : '';

function bulletSizeXml(size: BulletLook['size']): string {
  // Both null and undefined end here, but only null is written, as a bullet as large as its text.
  if (!size) return size === null ? '<a:buSzTx/>' : '';
  return 'percent' in size
    ? `<a:buSzPct val="${between(size.percent, 25, 400) * 1000}"/>`
    : `<a:buSzPts val="${between(size.points, 1, 4000) * 100}"/>`;
}

/**
 * Color, size, typeface and then the bullet itself is the order that the format demands, so
 * `paint` goes first in each result. `usual` fills in what a bullet needs but doesn't say itself.
 */
function bulletXml(
  bullet: BulletLook | undefined,
  usual: BulletLook | undefined,
  pictureOf: BulletPicture | undefined,
): string {
  if (!bullet) return '';
  const paint = bulletColorXml(bullet.color) + bulletSizeXml(bullet.size);
  // A paragraph may change just the sign or the numbering; whether its bullet shows then depends
  // on the level.
  const isOn = bullet.on ?? usual?.on;
  // Only an explicit "off" is written. One that comes from the level is in force already and ends
  // below with the paint alone.
  if (bullet.on === false) return `${paint}<a:buNone/>`;
  if (isOn && bullet.numbers) {
    const { scheme, start } = bullet.numbers;
    // Counting from 1 is the default, so a start is written from 2 on, and 40,000 would be cut to
    // 32,767.
    const values = attributes({ type: scheme, startAt: start > 1 ? between(start, 1, 32_767) : undefined });
    return `${paint}<a:buFontTx/><a:buAutoNum${values}/>`;
  }
  // When the picture can't be had, the bullet falls through to a character rather than vanish.
  const picture = typeof bullet.picture === 'number' && isOn ? pictureOf?.(bullet.picture) : undefined;
  if (picture) return `${paint}<a:buBlip><a:blip r:embed="${picture}"/></a:buBlip>`;
  // Color or size alone must not write a character, or it would replace the bullet that the level
  // gives.
  if (!isOn || (bullet.on === undefined && bullet.char === undefined && bullet.font === undefined))
    return paint;
  // Not `??` as for the character below: a null typeface means that of the text and must not be
  // swapped for the usual one.
  const font = bullet.font === undefined ? usual?.font : bullet.font;
  const char = bullet.char ?? usual?.char;
  // A missing sign, one that starts with a control character, or one of which `allowed` leaves
  // nothing becomes a plain dot.
  const sign = char && !/^[\0-\x1f]/.test(char) ? allowed(char) || '•' : '•';
  const face = font === null ? '<a:buFontTx/>' : font ? `<a:buFont typeface="${attributeText(font)}"/>` : '';
  return `${paint}${face}<a:buChar char="${attributeText(sign)}"/>`;
}

/** Attributes and children of a paragraph's properties; `usual` is what its level has anyway. */
function paraParts(
  props: ParagraphLook,
  usual: ParagraphLook,
  pictureOf: BulletPicture | undefined,
): { readonly attributes: string; readonly children: string } {
  const margin = props.marginLeft ?? usual.marginLeft;
  const first = props.firstLine ?? usual.firstLine;
  // Either value alone forces both out, because the file's indent is relative to the margin while
  // `firstLine` is measured from the same edge as the margin. With a usual first line of 0 and a
  // new margin of 342,900, the indent has to become -342,900 to keep the first line in place.
  const isPlaced = props.marginLeft !== undefined || props.firstLine !== undefined;
  const tabs = (props.tabs ?? []).map(
    ({ position, align }) => `<a:tab pos="${between(position, 0, widest)}" algn="${align}"/>`,
  );
  // The children follow the fixed order of the format: line spacing, space before and after,
  // bullet, tabs.
  return {
    attributes: attributes({
      marL: isPlaced ? between(margin ?? 0, 0, widest) : undefined,
      indent: isPlaced && first !== undefined ? between(first - (margin ?? 0), -widest, widest) : undefined,
      algn: props.align,
      defTabSz: props.defaultTab ? between(props.defaultTab, 0, widest) : undefined,
      rtl: props.isRightToLeft === undefined ? undefined : props.isRightToLeft ? 1 : 0,
    }),
    children: [
      spacingXml('lnSpc', props.lineSpacing),
      spacingXml('spcBef', props.spaceBefore),
      spacingXml('spcAft', props.spaceAfter),
      bulletXml(props.bullet, usual.bullet, pictureOf),
      tabs.length > 0 ? `<a:tabLst>${tabs.join('')}</a:tabLst>` : '',
    ].join(''),
  };
}

const shadow =
  '<a:effectLst><a:outerShdw blurRad="38100" dist="38100" dir="2700000" algn="tl"><a:srgbClr val="000000"><a:alpha val="43137"/></a:srgbClr></a:outerShdw></a:effectLst>';

/** `link` stands behind everything else that letters have. */
function charXml(tag: 'rPr' | 'defRPr' | 'endParaRPr', props: CharacterLook, link = ''): string {
  // False is written as 0, which switches off what a level has on; only undefined leaves the
  // level's value in force.
  const flag = (value: boolean | undefined) => (value === undefined ? undefined : value ? 1 : 0);
  // Sizes go out in hundredths of a point and baselines in thousandths of a percent: 18 becomes
  // 1800, and 30 becomes 30000.
  const values = attributes({
    lang: props.language,
    sz: props.size === undefined ? undefined : between(props.size, 1, 4000) * 100,
    b: flag(props.bold),
    i: flag(props.italic),
    u: props.underline === undefined ? undefined : props.underline ? 'sng' : 'none',
    baseline: props.baseline === undefined ? undefined : between(props.baseline, -100, 100) * 1000,
  });
  const font = props.font && attributeText(props.font);
  // The order is fixed by the format: fill, effects, typefaces, then the link.
  const children = [
    props.color ? `<a:solidFill>${color(props.color)}</a:solidFill>` : '',
    props.shadow ? shadow : '',
    font ? `<a:latin typeface="${font}"/><a:cs typeface="${font}"/>` : '',
    props.symbolFont ? `<a:sym typeface="${attributeText(props.symbolFont)}"/>` : '',
    link,
  ].join('');
  return children ? `<a:${tag}${values}>${children}</a:${tag}>` : `<a:${tag}${values}/>`;
}

function runXml({ text, props, field, link }: TextRun, writing: TextWriting): string {
  const look = charXml('rPr', props, link && writing.click(link));
  // A field ignores the text of its run. The slide number shows a placeholder, and other fields
  // show the present moment in the run's language until they are updated.
  if (field) {
    const shown = field === 'slidenum' ? '‹#›' : dateFieldText(field, props.language, new Date());
    return `<a:fld id="${writing.fieldId()}" type="${field}">${look}<a:t>${contentText(shown)}</a:t></a:fld>`;
  }
  // A line feed becomes a break with the look of the run, and empty pieces give no run: "a\n\nb"
  // is a run, two breaks and a run.
  return text
    .split('\n')
    .map(piece => (piece ? `<a:r>${look}<a:t>${contentText(piece)}</a:t></a:r>` : ''))
    .join(`<a:br>${look}</a:br>`);
}

function paragraphXml(paragraph: TextParagraph, kind: number, writing: TextWriting): string {
  const { level, props, runs, mark } = paragraph;
  // The level must exist in the style of this kind; its look completes bullets and indents that
  // the paragraph states only in part.
  const parts = paraParts(props, writing.styleOf(kind)[level]!.para, writing.bulletPicture);
  const own = `${level > 0 ? ` lvl="${level}"` : ''}${parts.attributes}`;
  const properties = own || parts.children ? `<a:pPr${own}>${parts.children}</a:pPr>` : '';
  const letters = runs.map(run => runXml(run, writing)).join('');
  // The look of the paragraph mark has to come last, after all runs.
  return `<a:p>${properties}${letters}${charXml('endParaRPr', mark)}</a:p>`;
}

export const paragraphsXml = ({ type, paragraphs }: PptText, writing: TextWriting): string =>
  paragraphs.map(paragraph => paragraphXml(paragraph, type, writing)).join('');

/** The levels of a list style, from the first on; `whole` has what they take over, too. */
export const levelsXml = (levels: readonly LevelLook[], whole = levels, pictureOf?: BulletPicture): string =>
  levels
    .map(({ para, char }, level) => {
      // `whole` needs an entry for each level written, since it is read by the same index. Without
      // `pictureOf`, picture bullets come out as characters.
      const parts = paraParts(para, whole[level]!.para, pictureOf);
      const name = `a:lvl${level + 1}pPr`;
      // The look of the letters has to follow all other children of the level.
      return `<${name}${parts.attributes}>${parts.children}${charXml('defRPr', char)}</${name}>`;
    })
    .join('');
