// How the text at the caret looks, in words, and which of it was set by hand.

import { ordered } from '#docx/edit/document/positions.ts';
import type { TextFormat } from '#docx/edit/format/format-at.ts';
import { type OwnFormat, ownFormatAt } from '#docx/edit/format/own-format.ts';
import type { ParagraphStyle } from '#docx/model/paragraph.ts';
import { decimalText, lengthText, pointsText } from '#pages/shared/settings/lengths.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { shownStyleName, shownStyles } from './shown-styles.ts';

export interface RevealedLine {
  readonly label: string;
  /**
   * Ready to be shown, with its unit and in the person's language.
   */
  readonly value: string;
  /** It was set here, and doesn't come from a style. */
  readonly isOwn: boolean;
}

/**
 * One section of the pane: a heading and the lines below it.
 */
export interface RevealedGroup {
  readonly label: string;
  /** Where it can be changed. */
  readonly command: string;
  readonly lines: readonly RevealedLine[];
}

/**
 * Joins two sources: what is set directly at the start of the selection, and the look that results
 * from everything. The values come from the second, the first only decides which of them are
 * marked as own.
 */
export function revealedFormat(view: WordRooms): readonly RevealedGroup[] {
  const { document } = view.session;
  const own = ownFormatAt(document, ordered(view.selection).start);
  // The paragraph may be missing. Its group is then left out, and the style line falls back to the
  // name of Normal.
  const { text, paragraph } = view.format.now;
  // The shown name of a style, its bare id if the list lacks it, or an empty text without an id.
  // The empty text matters: it lets the fallback to Normal below take effect.
  const nameOf = (id: string | undefined) =>
    shownStyles(document.model).find(style => style.id === id)?.name ?? id ?? '';
  // Names of styles are not marked as own, not even a text style that was applied right here.
  const styles: readonly RevealedLine[] = [
    {
      label: tr('Paragraph style'),
      value: nameOf(paragraph?.styleId) || shownStyleName('Normal'),
      isOwn: false,
    },
    ...(own.characterStyle
      ? [{ label: tr('Text style'), value: nameOf(own.characterStyle), isOwn: false }]
      : []),
  ];
  // The command ids must match keys of the view's commands, as the pane looks them up there; an
  // unknown one leaves its heading disabled.
  return [
    { label: tr('Styles'), command: 'style.modify', lines: styles },
    { label: tr('Font'), command: 'font.dialog', lines: fontLines(text, own) },
    ...(paragraph
      ? [{ label: tr('Paragraph'), command: 'paragraph.dialog', lines: paragraphLines(paragraph, own) }]
      : []),
    ...sectionGroup(view),
  ];
}

/** `from` are the stored properties that may have set it. */
const lineOf = (
  label: string,
  value: string | undefined,
  from: string,
  own: ReadonlySet<string>,
): readonly RevealedLine[] =>
  value ? [{ label, value, isOwn: from.split(' ').some(name => own.has(name)) }] : [];

/**
 * Turns the look of the text into lines. A family or size that is missing reads "Several", while
 * other empty values lose their line in lineOf.
 */
function fontLines(text: TextFormat, { text: own }: OwnFormat): readonly RevealedLine[] {
  const { details } = text;
  // The order here is the order in which the effects are listed.
  const effects: readonly (readonly [boolean, string])[] = [
    [text.bold, tr('Bold')],
    [text.italic, tr('Italic')],
    [text.underline, tr('Underlined')],
    [text.strike, tr('Strikethrough')],
    [details.doubleStrike, tr('Double strikethrough')],
    [details.smallCaps, tr('Small caps')],
    [details.caps, tr('All caps')],
    [details.hidden, tr('Hidden')],
    [text.verticalAlign === 'superscript', tr('Superscript')],
    [text.verticalAlign === 'subscript', tr('Subscript')],
  ];
  // Bold and italic together give "Bold, Italic"; with none on, the text is empty and the line
  // disappears. The effects share one line, so a single one set here marks all of them as own,
  // even those from a style.
  const names = effects.filter(([isOn]) => isOn).map(([, name]) => name);
  return [
    ...lineOf(tr('Family'), text.family ?? tr('Several'), 'rFonts', own),
    ...lineOf(tr('Size'), text.size ? pointsText(text.size) : tr('Several'), 'sz', own),
    ...lineOf(tr('Color'), text.color, 'color', own),
    ...lineOf(tr('Effects'), names.join(', '), 'b i u strike dstrike smallCaps caps vanish vertAlign', own),
    ...lineOf(tr('Highlight'), text.highlight === 'none' ? '' : text.highlight, 'highlight shd', own),
    ...lineOf(tr('Character spacing'), points(details.spacing), 'spacing', own),
    ...lineOf(tr('Raised by'), points(details.position), 'position', own),
    ...lineOf(tr('Width'), details.scale === 100 ? '' : `${details.scale} %`, 'w', own),
  ];
}

/**
 * Zero becomes an empty text, so that lineOf drops the line.
 */
const points = (value: number) => (value === 0 ? '' : pointsText(value));

/**
 * An alignment that isn't listed here gives no value and thus no line.
 */
const sides: Readonly<Record<string, string>> = {
  left: tr('Left'),
  start: tr('Left'),
  center: tr('Centered'),
  right: tr('Right'),
  end: tr('Right'),
};

/**
 * The set of own names is the paragraph's, not the text's: "spacing" occurs in both, for the
 * distance of lines here and of letters in fontLines. Since three lines share that name, setting
 * only the space before marks the space after and the line spacing as own too. The indents share
 * "ind" in the same way.
 */
function paragraphLines(style: ParagraphStyle, { paragraph: own }: OwnFormat): readonly RevealedLine[] {
  const { left, right, firstLine, before, after, line, lineRule } = style;
  // The rule decides the unit. With "auto", 240 is one line, so 360 reads as 1.5 lines; otherwise
  // the value is in twentieths of a point, so 280 reads as 14 points.
  const lines =
    lineRule === 'auto' ? tr('{count} lines', { count: decimalText(line / 240) }) : pointsText(line / 20);
  const flow: readonly (readonly [boolean | undefined, string])[] = [
    [style.keepNext, tr('Keep with next')],
    [style.keepLines, tr('Keep lines together')],
    [style.pageBreakBefore, tr('Page break before')],
  ];
  // A negative first line hangs: -360 is labelled as a hanging indent and shown as the length of
  // 360, without its sign. At 0 the label doesn't matter, as the line is dropped.
  const indent = firstLine < 0 ? tr('Hanging indent') : tr('First line');
  return [
    ...lineOf(tr('Alignment'), style.justify ? tr('Justified') : sides[style.align], 'jc', own),
    ...lineOf(tr('Indent left'), lengthText(left), 'ind', own),
    ...lineOf(tr('Indent right'), right === 0 ? '' : lengthText(right), 'ind', own),
    ...lineOf(indent, firstLine === 0 ? '' : lengthText(Math.abs(firstLine)), 'ind', own),
    ...lineOf(tr('Spacing before'), pointsText(before), 'spacing', own),
    ...lineOf(tr('Spacing after'), pointsText(after), 'spacing', own),
    ...lineOf(tr('Line spacing'), lines, 'spacing', own),
    ...lineOf(
      tr('Line and page breaks'),
      flow.flatMap(([isOn, name]) => (isOn ? [name] : [])).join(', '),
      'keepNext keepLines pageBreakBefore',
      own,
    ),
  ];
}

/**
 * Without a section the list is empty, and spreading it adds no group.
 */
function sectionGroup({ section }: WordRooms): readonly RevealedGroup[] {
  if (!section) return [];
  const { page, columns } = section;
  // Nothing of a section comes from a style or from the text's own format, so these lines bypass
  // lineOf and are not marked.
  const told = (label: string, value: string): RevealedLine => ({ label, value, isOwn: false });
  // The order of the sides must stay that of the label below, which names them in brackets.
  const margins = (['top', 'right', 'bottom', 'left'] as const).map(side => lengthText(page[side]));
  return [
    {
      label: tr('Section'),
      command: 'page.setup',
      lines: [
        told(tr('Paper'), `${lengthText(page.width)} × ${lengthText(page.height)}`),
        told(tr('Margins (top, right, bottom, left)'), margins.join(', ')),
        ...(columns && columns.count > 1 ? [told(tr('Columns'), String(columns.count))] : []),
      ],
    },
  ];
}
