// Lists of a chosen look, and items that go over to another list or level.

import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import { selectedParts } from '#docx/edit/document/selected-text.ts';
import { changeParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import type { ListLevel } from '#docx/model/new-content.ts';
import { listLevels } from './list-definition.ts';
import { putInList, setLevel } from './list-levels.ts';
import { type ListLook, outlineLooks } from './list-looks.ts';
import { asLevel, newList, rewriteLevel, rewriteList } from './new-list.ts';
import { listOf } from './paragraph-list.ts';
import { restyleLevels } from './styled-levels.ts';

/**
 * With the caret in a list, all items of its level take on the look, or the whole list where the look has several levels;
 * selected paragraphs become a list of their own, and so does a line that gets a bullet among numbers, or a number among
 * bullets.
 */
export const chooseList =
  (look: ListLook, start = 1): WordCommand =>
  edit => {
    const { document, range } = edit;
    const isBullet = look.levels[0]!.format === 'bullet';
    const isOutline = look.isOutline || outlineLooks.includes(look);
    const listAt = (paragraph: number) => listOf(document, document.paragraph(paragraph)!.node);
    const own = listAt(range.start.paragraph);
    const before = own && listLevels(document, own.numId);
    const isOfKind = isOutline || (before?.[own!.level]?.format === 'bullet') === isBullet;
    if (own && isOfKind && isCaret(edit.selection)) {
      const isDone = isOutline
        ? rewriteList(edit, own.numId, look, start)
        : rewriteLevel(edit, own.numId, own.level, look.levels[0]!, start);
      if (isDone && isOutline) {
        restyleLevels(edit, own.numId, look.levels, before);
        const { style } = look.levels[own.level] ?? {};
        if (style !== before?.[own.level]?.style) takeStyles(edit, () => style);
      }
      if (isDone) return undefined;
    }
    const kind = isOutline ? 'outline' : isBullet ? 'bullet' : 'number';
    const selected = selectedParts(document, edit.selection).map(
      ({ paragraph }) => listAt(paragraph)?.level ?? 0,
    );
    const chosen = isOutline ? look : { ...look, levels: levelsFrom(look.levels, Math.min(...selected)) };
    const numId = newList(edit, kind, chosen, start);
    joinList(numId)(edit);
    if (!isOutline) return undefined;
    restyleLevels(edit, numId, look.levels);
    takeStyles(edit, level => look.levels[level]?.style);
    return undefined;
  };

/** The selected paragraphs have the styles that were chosen for their levels. */
function takeStyles(edit: WordEdit, styleOf: (level: number) => string | undefined): void {
  const { document, prefix } = edit;
  changeParagraphs(edit, (properties, paragraph) => {
    const style = styleOf(listOf(document, document.paragraph(paragraph)!.node)?.level ?? 0);
    const id = style && (ensureStyle(edit, style) ?? style);
    if (id) setProperty(properties, `${prefix}:pStyle`, { [`${prefix}:val`]: id });
  });
}

/** The levels, of which the first stands at a place further in. */
const levelsFrom = (levels: readonly ListLevel[], from: number): readonly ListLevel[] =>
  from === 0
    ? levels
    : Array.from({ length: 9 }, (_, index) =>
        asLevel(levels[Math.max(index - from, 0) % levels.length]!, index),
      );

/** The selected paragraphs go into a list, each on the level that it has. */
export const joinList =
  (numId: string): WordCommand =>
  edit => {
    const { document, prefix } = edit;
    const style = ensureStyle(edit, 'ListParagraph');
    changeParagraphs(edit, (properties, paragraph) => {
      const list = listOf(document, document.paragraph(paragraph)!.node);
      const current = attribute(first(properties, 'pStyle'), 'val');
      if (style && (current === undefined || current === 'Normal'))
        setProperty(properties, `${prefix}:pStyle`, { [`${prefix}:val`]: style });
      putInList(edit, properties, numId, list?.level ?? 0);
    });
    return undefined;
  };

/** All items of a list from a paragraph on go over to another one. */
function moveItems(edit: WordEdit, from: string, to: string, start: number): void {
  const { document } = edit;
  for (let index = start; index < document.paragraphCount; index++) {
    const list = listOf(document, document.paragraph(index)!.node);
    if (list?.numId !== from) continue;
    const paragraph = edit.paragraph(index);
    putInList(edit, ensure(paragraph, `${edit.prefix}:pPr`), to, list.level);
  }
}

/**
 * The list at the caret goes on counting where the last one above ended, and looks like that: one that counts in the
 * same way, where there is any.
 */
export const continueList: WordCommand = edit => {
  const { document, range } = edit;
  const at = range.start.paragraph;
  const own = listOf(document, document.paragraph(at)!.node);
  if (!own) return undefined;
  const formatOf = (paragraph: number) => paragraphModel(document, paragraph)?.listFormat;
  const format = formatOf(at);
  let other: string | undefined;
  for (let index = at - 1; index >= 0; index--) {
    const above = listOf(document, document.paragraph(index)!.node);
    if (!above || above.numId === own.numId || above.level !== own.level) continue;
    const counted = formatOf(index);
    if (counted === format) {
      moveItems(edit, own.numId, above.numId, at);
      return undefined;
    }
    if (counted !== 'bullet' && format !== 'bullet') other ??= above.numId;
  }
  if (other) moveItems(edit, own.numId, other, at);
  return undefined;
};

/** The selected items stand on this level, counted from 0. */
export const setListLevel =
  (level: number): WordCommand =>
  edit => {
    changeParagraphs(edit, (properties, paragraph) => {
      const list = listOf(edit.document, edit.document.paragraph(paragraph)!.node);
      if (list) setLevel(edit, properties, list, level);
    });
    return undefined;
  };
