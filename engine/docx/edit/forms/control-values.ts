// Gives content controls a value: a date, a choice, a tick, a text.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import { formatDateTime } from '#docx/edit/references/fields/date-picture.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { typedDate } from '#docx/read/fields/values/typed-values.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { controlProperties, type FoundControl, kindElement, ownControl } from './controls.ts';

/** `value` is a date as `yyyy-MM-dd`, the name or value of a choice, whether a box is ticked, or a text. */
export function setControlValue(edit: WordEdit, found: FoundControl, value: string | boolean): void {
  const { info } = found;
  if (info.contentLocked)
    throw new UserFacingError(tr('This control is locked. Change its properties first.'));
  const text = String(value);
  // Each case that can refuse a value does so before it calls `ownControl`, so a failure changes
  // nothing.
  switch (info.kind) {
    case 'checkbox': {
      const control = ownControl(edit, found);
      // Only `true` and the exact text 'true' tick the box; any other text unticks it.
      tick(edit, control, value === true || text === 'true');
      return;
    }
    case 'date': {
      const shown = dateText(text, info.dateFormat, info.language);
      const control = ownControl(edit, found);
      const own = kindElement(controlProperties(control))!;
      // The day is stored apart from the shown text, as 2024-03-05T00:00:00Z for 2024-03-05.
      // `controlInfo` reads its first ten characters back.
      setAttribute(own, `${edit.prefix}:fullDate`, `${text}T00:00:00Z`);
      setContent(control, edit.prefix, shown);
      return;
    }
    case 'dropDown':
    case 'comboBox': {
      // With a choice shown as Red whose value is r, both 'r' and 'Red' store r and show Red. A
      // combo box also takes a text outside its list, such as 'Blue', which is then both stored
      // and shown.
      const choice = info.choices.find(each => each.value === text || each.displayText === text);
      if (!choice && info.kind === 'dropDown') throw new UserFacingError(tr('Choose one of the list.'));
      const control = ownControl(edit, found);
      const own = kindElement(controlProperties(control))!;
      setAttribute(own, `${edit.prefix}:lastValue`, choice?.value ?? text);
      setContent(control, edit.prefix, choice?.displayText ?? text);
      return;
    }
    case 'text':
      setContent(ownControl(edit, found), edit.prefix, text);
      return;
    // Rich text and pictures end here, since one run of text would replace all they hold.
    default:
      throw new UserFacingError(tr('This control holds more than a text: change its paragraphs.'));
  }
}

/** A date control knows its day beside the text that was typed, as long as that tells one. */
export function noteDate(control: LosslessNode, prefix: string, typed: string): void {
  const own = kindElement(controlProperties(control))!;
  // The text is read by the control's own format and language, and is itself left as typed.
  const day = typedDate(
    typed,
    attribute(first(own, 'dateFormat'), 'val'),
    attribute(first(own, 'lid'), 'val'),
  );
  // Without a readable day the old one is dropped, or it would contradict the text beside it.
  if (day) setAttribute(own, `${prefix}:fullDate`, `${isoDay(day)}T00:00:00Z`);
  else removeAttribute(own, `${prefix}:fullDate`);
}

/**
 * Built from the local parts of the date, because `toISOString` converts to UTC and can land on a
 * neighbouring day. Months count from 0, hence the 1 added; 5 March 987 gives 0987-03-05.
 */
const isoDay = (day: Date) =>
  [day.getFullYear(), day.getMonth() + 1, day.getDate()]
    .map((part, at) => String(part).padStart(at === 0 ? 4 : 2, '0'))
    .join('-');

/** A day that isn't in the calendar fails. */
function dateText(value: string, format: string, language: string): string {
  // The pattern demands the full shape first, so 2024-3-5 fails before `typedDate` is asked.
  const date = /^\d{4}-\d\d-\d\d$/.test(value) ? typedDate(value) : undefined;
  if (!date) throw new UserFacingError(tr('Choose a valid date'));
  return formatDateTime(date, format, language);
}

function tick(edit: WordEdit, control: LosslessNode, checked: boolean): void {
  const own = kindElement(controlProperties(control))!;
  // Takes over the prefix of the kind element, which may differ from the edit's: `w14:checkbox`
  // gives `w14:checked`.
  const named = (local: string) => own.name.replace(/[^:]+$/, local);
  const state = first(own, checked ? 'checkedState' : 'uncheckedState');
  const usual = checked ? '2612' : '2610';
  // The code is hexadecimal, so '2612' becomes 9746. An unreadable or zero code falls back to the
  // usual one.
  const code = Number.parseInt(attribute(state, 'val') ?? usual, 16) || Number.parseInt(usual, 16);
  const font = attribute(state, 'font') ?? 'MS Gothic';
  const mark = first(own, 'checked') ?? create(named('checked'));
  setAttribute(mark, named('val'), checked ? '1' : '0');
  // Only a newly made mark is inserted, ahead of the other children; an existing one has been
  // changed in its place.
  if (!own.children.includes(mark)) opened(own).children.unshift(mark);
  listFont(edit, font);
  setContent(control, edit.prefix, String.fromCodePoint(code), font);
}

/** Ranges that begin or end in a value go on holding it. */
const RANGE_MARK = /^(?:bookmark|commentRange|perm|moveFromRange|moveToRange)(?:Start|End)$/;

/** Puts a text in place of what stands in a control, in the same look; `sign` is the font of a ticked box. */
export function setContent(control: LosslessNode, prefix: string, text: string, sign?: string): void {
  const properties = controlProperties(control);
  const prompt = properties && first(properties, 'showingPlcHdr');
  const holder = valueHolder(control);
  // The first run that doesn't anchor a floating object lends its look to the new text.
  const like = walk(holder, 'r').find(run => !isFloating(run));
  // A copy, since the look is changed below. Where that run has no properties, those of the
  // control itself serve, and then an empty set.
  const look = cloneTree(first(like, 'rPr') ?? first(properties, 'rPr') ?? create(`${prefix}:rPr`));
  // The look of a prompt must not pass to a real value. While the prompt is shown any character
  // style goes, otherwise only `PlaceholderText`.
  for (const style of elements(look, 'rStyle'))
    if (prompt || attribute(style, 'val') === 'PlaceholderText') remove(look, style);
  // Left in place, this mark would make `controlInfo` go on reporting the new value as a prompt.
  if (prompt) remove(properties, prompt);
  if (sign) {
    const fonts = { ascii: sign, eastAsia: sign, hAnsi: sign, hint: 'eastAsia' };
    const named = Object.entries(fonts).map(([name, value]) => [`${prefix}:${name}`, value]);
    setProperty(look, `${prefix}:rFonts`, Object.fromEntries(named));
  }
  const run = create(`${prefix}:r`, {}, [...(first(look) ? [look] : []), ...textNodes(prefix, text)]);
  const kept = elements(holder).filter(
    each => RANGE_MARK.test(localName(each)) || isFloating(each) || isComment(each),
  );
  // Starts and floating objects go before the new run, ends and comment references behind it. A
  // bookmark around one word of the old value therefore spans the whole new one.
  const isEnd = (each: LosslessNode) => /End$/.test(localName(each)) || isComment(each);
  opened(holder).children = [
    ...elements(holder, 'pPr'),
    ...kept.filter(each => !isEnd(each)),
    run,
    ...kept.filter(isEnd),
  ];
}

const isFloating = (run: LosslessNode) => hasLocalName(run, 'r') && walk(run, 'anchor').length > 0;
const isComment = (run: LosslessNode) =>
  hasLocalName(run, 'r') && first(run, 'commentReference') !== undefined;

/** The control's content, or the paragraph or cell's paragraph in it. */
function valueHolder(control: LosslessNode): LosslessNode {
  const content = ensure(control, control.name.replace(/[^:]+$/, 'sdtContent'));
  // Where the content holds blocks, the text must go into a paragraph, and the first one at any
  // depth takes it. Otherwise the runs stand directly in the content.
  const blocks = elements(content);
  return blocks.some(each => /^(?:p|tc|tbl)$/.test(localName(each))) ? walk(content, 'p')[0]! : content;
}
