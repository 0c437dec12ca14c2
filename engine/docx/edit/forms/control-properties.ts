// The properties of content controls: names, locks, formats of dates, and the choices of lists.
import { attribute, attributeName, removeAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, parentOf } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { youngerPrefix } from '#core/lossless/younger-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { showPrompt } from '#docx/edit/typing/placeholders.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import {
  type ControlAppearance,
  type ControlInfo,
  controlIn,
  controlProperties,
  kindElement,
  type ListChoice,
  ownControl,
} from './controls.ts';

/** What isn't named stays as it is. */
export type ControlChange = Partial<
  Pick<
    ControlInfo,
    'title' | 'tag' | 'appearance' | 'contentLocked' | 'deleteLocked' | 'dateFormat' | 'language' | 'choices'
  >
>;

/**
 * Finds the control at the selection and writes onto it only what the change names, except the
 * lock, which is always worked out again. The choices are checked before anything is opened for
 * writing, so a refused list leaves the document as it was.
 */
export const setControl =
  (change: ControlChange): WordCommand =>
  edit => {
    const found = controlIn(edit.document, edit.range);
    if (!found) throw new UserFacingError(tr('There is no content control here.'));
    if (change.choices) checkChoices(change.choices);
    // The root first: what is owned below it stays where it is.
    const root = edit.open(edit.document.bodyPath.slice(0, 1));
    const control = ownControl(edit, found);
    const properties = controlProperties(control)!;
    // Both locks share one element, so a change to one needs the other from what the control
    // already had. If its content is locked and the change names only `deleteLocked: true`, the
    // outcome is `sdtContentLocked`.
    const { contentLocked, deleteLocked } = { ...found.info, ...change };
    const own = kindElement(properties);
    // An empty value takes the element away: a title of '' removes `alias`, and a control with
    // neither lock loses its `lock`.
    const set = (parent: LosslessNode, local: string, val: string) => {
      if (val === '') removeChildren(parent, local);
      else setChild(parent, create(`${edit.prefix}:${local}`, { [`${edit.prefix}:val`]: val }));
    };
    if (change.title !== undefined) set(properties, 'alias', change.title);
    if (change.tag !== undefined) set(properties, 'tag', change.tag);
    set(properties, 'lock', lockOf(contentLocked, deleteLocked));
    // Format and language stand inside the kind element, which a rich text control lacks. An empty
    // string is passed over here, while for title and tag it clears.
    if (own && change.dateFormat) set(own, 'dateFormat', change.dateFormat);
    if (own && change.language) set(own, 'lid', change.language);
    if (change.appearance) setAppearance(root, properties, change.appearance);
    if (own && change.choices) setChoices(edit, control, own, change.choices);
    return undefined;
  };

/**
 * `controlInfo` reads these names back by pattern, and `sdtContentLocked` counts there as both
 * locks, so the two must change together.
 */
function lockOf(content: boolean, whole: boolean): string {
  if (content) return whole ? 'sdtContentLocked' : 'contentLocked';
  return whole ? 'sdtLocked' : '';
}

/** A box around the text is usual, and isn't written. */
function setAppearance(root: LosslessNode, properties: LosslessNode, appearance: ControlAppearance): void {
  // The old element goes in every case: the usual box is then told by its absence, and another
  // choice never stands there twice.
  const old = first(properties, 'appearance');
  if (old) remove(properties, old);
  if (appearance === 'boundingBox') return;
  const prefix = youngerPrefix(root, 'w15', 'http://schemas.microsoft.com/office/word/2012/wordml');
  const { children } = opened(properties);
  // The new element goes right behind `id`, or last without one: with `id` at index 2 it is
  // inserted at 3. Children that are plain strings are skipped, as they have no name.
  const id = children.findIndex(each => typeof each !== 'string' && hasLocalName(each, 'id'));
  const element = create(`${prefix}:appearance`, { [`${prefix}:val`]: appearance });
  children.splice(id < 0 ? children.length : id + 1, 0, element);
}

/** Fails where a person couldn't tell two choices apart. */
export function checkChoices(choices: readonly ListChoice[]): void {
  // A name of spaces alone counts as empty.
  if (choices.some(({ displayText }) => displayText.trim() === ''))
    throw new UserFacingError(tr('Enter a display name for every choice'));
  // Values a, b, a make a set of 2 for a list of 3, which fails. `setControlValue` takes the first
  // match, so a repeated value could never pick the later choice.
  if (new Set(choices.map(({ value }) => value)).size < choices.length)
    throw new UserFacingError(tr('Every choice needs its own value'));
}

/** What was chosen goes with its choice. */
function setChoices(
  edit: WordEdit,
  control: LosslessNode,
  list: LosslessNode,
  choices: readonly ListChoice[],
): void {
  const { prefix } = edit;
  const chosen = attribute(list, 'lastValue');
  // The comparison is with the new list: a value that is gone from it can't stay noted as chosen.
  // The prompt comes back only where runs stand directly in the content, not where paragraphs hold
  // them.
  if (chosen !== undefined && !choices.some(({ value }) => value === chosen)) {
    removeAttribute(list, attributeName(list, 'lastValue')!);
    if (elements(first(control, 'sdtContent')!, 'r').length > 0)
      showPrompt(edit, control, tr('Choose an item.'));
  }
  opened(list).children = choices.map(({ displayText, value }) =>
    create(`${prefix}:listItem`, { [`${prefix}:displayText`]: displayText, [`${prefix}:value`]: value }),
  );
}

/** Takes a control away, and leaves what stands in it. */
export const removeControl: WordCommand = edit => {
  const found = controlIn(edit.document, edit.range);
  if (!found) throw new UserFacingError(tr('There is no content control here.'));
  if (found.info.deleteLocked)
    throw new UserFacingError(tr('This control is locked. Change its properties first.'));
  const control = ownControl(edit, found);
  const path = edit.document.pathOf(found.paragraph);
  // A control around paragraphs is replaced in its parent, so the path is cut just before the
  // control. One within the line has its parent looked up in the edit's own paragraph, where
  // `indexOf` can find the node that `ownControl` gave.
  const holder =
    found.inline === undefined
      ? edit.open(path.slice(0, path.indexOf(found.control)))
      : parentOf(edit.paragraph(found.paragraph), control)!;
  // The content moves up to the same position and in the same order. A control without
  // `sdtContent` leaves nothing behind.
  holder.children.splice(
    holder.children.indexOf(control),
    1,
    ...(first(control, 'sdtContent')?.children ?? []),
  );
  return undefined;
};
