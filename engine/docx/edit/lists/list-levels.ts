// Paragraphs in and out of lists, and from level to level.
import { attribute } from '#core/lossless/attributes.ts';
import { opened, remove } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { changeParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { listLevels } from './list-definition.ts';
import { listOf, type StoredList, styledList } from './paragraph-list.ts';

/** Moves the selected list items a level in or out; indents that they have themselves give way to the level's. */
export const moveLevels =
  (by: 1 | -1): WordCommand =>
  edit => {
    changeParagraphs(edit, (properties, paragraph) => {
      const list = listOf(edit.document, edit.document.paragraph(paragraph)!.node);
      if (!list) return;
      setLevel(edit, properties, list, list.level + by);
    });
    return undefined;
  };

/** A level that has a style gives it to items of such a list: a numbered heading becomes the next one. */
export function setLevel(edit: WordEdit, properties: LosslessNode, { numId }: StoredList, to: number): void {
  const { document, prefix } = edit;
  const level = Math.min(Math.max(to, 0), 8);
  const own = attribute(first(properties, 'pStyle'), 'val');
  const styles = listLevels(document, numId)?.map(({ style }) => style) ?? [];
  const wanted = own !== undefined && styles.includes(own) ? styles[level] : undefined;
  if (wanted !== undefined && stylesOf(document.model).style(wanted, 'paragraph'))
    setProperty(properties, `${prefix}:pStyle`, { [`${prefix}:val`]: wanted });
  const styled = styledList(document.model, attribute(first(properties, 'pStyle'), 'val'));
  putInList(edit, properties, numId, level);
  // What the style says need not be said again: its own indents would give way to the level's.
  if (styled.numId === numId && Number(styled.level ?? 0) === level)
    setProperty(properties, `${prefix}:numPr`, null);
}

export function putInList(
  { prefix }: WordEdit,
  properties: LosslessNode,
  numId: string,
  level: number,
): void {
  nameList(prefix, properties, numId, level);
  const own = first(properties, 'ind');
  if (own) remove(properties, own);
}

/** The same for a paragraph that keeps its own indents. */
export function nameList(prefix: string, properties: LosslessNode, numId: string, level: number): void {
  setProperty(properties, `${prefix}:numPr`, {});
  const list = opened(first(properties, 'numPr')!);
  setProperty(list, `${prefix}:ilvl`, { [`${prefix}:val`]: level });
  setProperty(list, `${prefix}:numId`, { [`${prefix}:val`]: numId });
}

/** Takes paragraphs out of their lists. One whose style is in a list has to say that it isn't. */
function takeOutOfList(edit: WordEdit, properties: LosslessNode, list: StoredList): void {
  const { prefix } = edit;
  setProperty(properties, `${prefix}:numPr`, null);
  if (attribute(first(properties, 'pStyle'), 'val') === 'ListParagraph')
    setProperty(properties, `${prefix}:pStyle`, null);
  if (!list.fromStyle) return;
  const own = opened(ensure(properties, `${prefix}:numPr`));
  setProperty(own, `${prefix}:numId`, { [`${prefix}:val`]: 0 });
}

export const removeList: WordCommand = edit => {
  changeParagraphs(edit, (properties, paragraph) => {
    const list = listOf(edit.document, edit.document.paragraph(paragraph)!.node);
    if (list) takeOutOfList(edit, properties, list);
  });
  return undefined;
};

/** Enter in an empty item: a level out, and from the outermost one out of the list. */
export const leaveList: WordCommand = edit => {
  const list = listOf(edit.document, edit.document.paragraph(edit.range.start.paragraph)!.node);
  return (list && list.level > 0 ? moveLevels(-1) : removeList)(edit);
};
