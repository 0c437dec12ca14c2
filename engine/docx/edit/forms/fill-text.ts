// Typing into forms: what is typed at a form field, a bound text or a date becomes its value, within its length, and the
// field stays what it is. Lists and boxes take no letters.
import { rememberedOnceFrozen } from '#core/lists/remembered.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { NodeSelection, OrderedSelection, WordSelection } from '#docx/edit/document/positions.ts';
import { withResult } from '#docx/edit/references/fields/write-result.ts';
import { protectionOf } from '#docx/edit/review/protection/protection.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import { showPrompt } from '#docx/edit/typing/placeholders.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { noteDate, setContent } from './control-values.ts';
import { controlInfo, inlineControls, takesLines } from './controls.ts';
import { EMPTY_RESULT, formFields, isEmptyResult } from './form-fields.ts';

/** A place in a paragraph that takes typed text as a whole. */
interface TextSlot {
  readonly start: number;
  readonly end: number;
  /** Its number among the paragraph's inline items. */
  readonly item: number;
  readonly isEmpty: boolean;
  /** It shows a prompt, of which nobody means a part. */
  readonly isPrompt?: boolean;
  /** 0 for any length. */
  readonly maxLength: number;
  readonly takesLines: boolean;
  /** Beside it, Delete means the whole object. */
  readonly isDate?: true;
  /** A frame around it shows that a caret at its edges stands in it. */
  readonly isFramed?: boolean;
}

/** Form fields, bound texts and dates of a paragraph that can be typed into. */
function textSlots(paragraph: LosslessNode): readonly TextSlot[] {
  const fields = formFields(paragraph)
    .filter(({ kind, enabled, textType }) => kind === 'text' && enabled && textType !== 'calculated')
    .map(({ start, end, item, shown, maxLength }) => {
      return { start, end, item, isEmpty: isEmptyResult(shown), maxLength, takesLines: true };
    });
  const items = inlineControls(paragraph).length > 0 ? positioned(flattenInline(paragraph)) : [];
  const bound = items.flatMap(({ node, start, end }, item): TextSlot[] => {
    const info = hasLocalName(node, 'sdt') && end > start ? controlInfo(node) : undefined;
    if (!info || !/^(?:text|date)$/.test(info.kind) || info.contentLocked) return [];
    const isDate = info.kind === 'date';
    return [
      {
        start,
        end,
        item,
        isEmpty: info.placeholder,
        isPrompt: info.placeholder,
        maxLength: 0,
        takesLines: takesLines(node),
        isFramed: !isDate,
        ...(isDate && { isDate }),
      },
    ];
  });
  return [...fields, ...bound];
}

const slotsOf = rememberedOnceFrozen(textSlots);

/** Whether carets may stand inside an object from `start` to `end`. */
export const takesText = (paragraph: LosslessNode, start: number, end: number): boolean =>
  slotsOf(paragraph).some(slot => slot.start === start && slot.end === end);

export interface FillOptions {
  /** The caret came here by typing into the field, so that its end still belongs to it. */
  readonly isInside?: boolean;
}

/**
 * The slot that holds a selection. At its edges a caret means the text around, unless there is a frame or a prompt, the
 * field was just typed into, or nothing around may be changed. The beginning of an empty field means the field; behind it goes on
 * whoever makes a form.
 */
function slotAt(
  document: WordEditingDocument,
  { start, end }: OrderedSelection,
  { isInside = false }: FillOptions,
): TextSlot | undefined {
  if (start.paragraph !== end.paragraph) return undefined;
  const [lo, hi] = [start.offset, end.offset];
  const isForm = protectionOf(document.model) === 'forms';
  return slotsOf(document.paragraph(start.paragraph)!.node).find(slot => {
    if (slot.start > lo || hi > slot.end) return false;
    if (lo < hi || isInside || isForm || slot.isPrompt || slot.isFramed) return true;
    return slot.isEmpty ? lo < slot.end : lo > slot.start && lo < slot.end;
  });
}

/**
 * Types a text over the range; nothing where that doesn't lie in a field. `written` is the paragraph where the edit has
 * changed it behind the range already.
 */
export function fillText(
  edit: WordEdit,
  range: OrderedSelection,
  typed: string,
  options: FillOptions = {},
  written?: LosslessNode,
): NodeSelection | undefined {
  const slot = slotAt(edit.document, range, options);
  if (!slot) return undefined;
  const text = slot.takesLines ? typed : typed.replace(/\n+/g, ' ');
  const { paragraph } = range.start;
  const node = written ?? edit.paragraph(paragraph);
  const items = flattenInline(node);
  const item = items[slot.item]!;
  const old = slot.isEmpty ? '' : item.text;
  const [from, to] = slot.isEmpty ? [0, 0] : [range.start.offset - slot.start, range.end.offset - slot.start];
  const room = slot.maxLength > 0 ? Math.max(slot.maxLength - (old.length - (to - from)), 0) : text.length;
  const taken = cutTo(text, room);
  const value = old.slice(0, from) + taken + old.slice(to);
  if (item.parts) {
    items[slot.item] = withResult(item, value || EMPTY_RESULT, edit.prefix);
    rebuildInline(node, items, edit.nextId);
  } else if (value === '') showPrompt(edit, item.node);
  else setContent(item.node, edit.prefix, value);
  if (slot.isDate) noteDate(item.node, edit.prefix, value);
  return { anchor: { paragraph: node, offset: slot.start + from + taken.length } };
}

/** Fails where letters would take the place of something that is chosen: a list, or a box to tick. */
export function refuseLetters(document: WordEditingDocument, range: OrderedSelection): void {
  const kind = chosenIn(document, range);
  if (kind === 'list') throw new UserFacingError(tr('Choose one of the list.'));
  if (kind === 'checkbox') throw new UserFacingError(tr('This box is ticked by a click or the space bar.'));
}

export function chosenIn(
  document: WordEditingDocument,
  { start, end }: OrderedSelection,
): 'list' | 'checkbox' | undefined {
  if (start.paragraph !== end.paragraph || start.offset === end.offset) return undefined;
  return chosenAt(document.paragraph(start.paragraph)!.node, start.offset, end.offset);
}

/** What of a paragraph is chosen instead of typed, and holds all that stands between two offsets. */
export function chosenAt(paragraph: LosslessNode, lo: number, hi: number): 'list' | 'checkbox' | undefined {
  const isAround = (each: { readonly start: number; readonly end: number }) =>
    each.start <= lo && hi <= each.end;
  const field = formFields(paragraph).find(isAround)?.kind;
  const control = field
    ? undefined
    : controlInfo(inlineControls(paragraph).findLast(isAround)?.control)?.kind;
  if (field === 'checkbox' || control === 'checkbox') return 'checkbox';
  return field === 'dropdown' || control === 'dropDown' ? 'list' : undefined;
}

/** As many whole characters as there is room for. */
export function cutTo(text: string, room: number): string {
  let taken = '';
  for (const character of text) {
    if (taken.length + character.length > room) break;
    taken += character;
  }
  return taken;
}

/** Whether typing over a range goes into a field. */
export const isInField = (
  document: WordEditingDocument,
  range: OrderedSelection,
  options: FillOptions = {},
): boolean => slotAt(document, range, options) !== undefined;

/**
 * Deletes a range within a field, which stays even when it is emptied. Whoever selected all of a field means the field
 * itself, unless the document is a form to be filled.
 */
export function deleteInField(
  edit: WordEdit,
  range: OrderedSelection,
  wasSelected: boolean,
): NodeSelection | undefined {
  const slot = slotAt(edit.document, range, {});
  const isWhole = slot?.start === range.start.offset && slot.end === range.end.offset;
  if (!slot || (isWhole && wasSelected && protectionOf(edit.document.model) !== 'forms')) return undefined;
  if (!slot.isEmpty) return fillText(edit, range, '');
  const { node } = edit.document.paragraph(range.start.paragraph)!;
  return { anchor: { paragraph: edit.current(node), offset: slot.start } };
}

/**
 * An empty field that a key would delete in, or a date beside the caret: it is selected first, so that a second press
 * takes it away.
 */
export function fieldToSelect(
  document: WordEditingDocument,
  range: OrderedSelection,
  caret: number,
  { isInside = false }: FillOptions = {},
): WordSelection | undefined {
  const slot = protectionOf(document.model) === 'forms' ? undefined : slotAt(document, range, {});
  const isBeside = slot?.isDate && !isInside && (caret === slot.start || caret === slot.end);
  if (!slot?.isEmpty && !isBeside) return undefined;
  const { paragraph } = range.start;
  return { anchor: { paragraph, offset: slot.start }, focus: { paragraph, offset: slot.end } };
}
