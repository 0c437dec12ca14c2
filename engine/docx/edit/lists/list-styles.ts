// List styles: lists of nine levels with a name, by which any paragraph can join one.

import { attribute } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { attr, child, children } from '#core/xml/node.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { valOf } from '#docx/read/markup.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { joinList } from './choose-list.ts';
import { definitionOf } from './list-definition.ts';
import type { ListLook } from './list-looks.ts';
import { newList } from './new-list.ts';
import { restyleLevels } from './styled-levels.ts';

/**
 * `id` is what links and paragraphs refer to; `name` is what a person reads, and falls back to the
 * id where the style has none.
 */
export interface ListStyle {
  readonly id: string;
  readonly name: string;
  /** The list that holds its levels. */
  readonly numId: string;
}

/** Those that define a list; "No List" doesn't. */
export const listStyles = (model: WordDocumentModel): readonly ListStyle[] =>
  children(stylesOf(model).root, 'style').flatMap(style => {
    const numId = valOf(child(child(style, 'pPr'), 'numPr'), 'numId');
    // Paragraph styles can carry a `numId` too, hence the test of the type.
    if (attr(style, 'type') !== 'numbering' || !numId) return [];
    const id = attr(style, 'styleId');
    return [{ id, name: valOf(style, 'name') ?? id, numId }];
  });

/** The selected paragraphs go into the style's list. */
export const applyListStyle =
  (id: string): WordCommand =>
  edit => {
    // With an unknown id the command returns undefined and changes nothing.
    const style = listStyles(edit.document.model).find(each => each.id === id);
    return style && joinList(style.numId)(edit);
  };

/** Makes a list style of these levels, and puts the selected paragraphs into its list. */
export const createListStyle =
  (name: string, look: ListLook): WordCommand =>
  edit => {
    const styles = opened(writeMainPart(edit, 'styles'));
    const stored = elements(styles, 'style');
    // Names are compared without regard to case and across styles of every type, not just list
    // styles. This comes before the new list and style are made, so a refused name leaves neither
    // behind.
    if (stored.some(each => attribute(first(each, 'name'), 'val')?.toLowerCase() === name.toLowerCase()))
      throw new UserFacingError(tr('There is a style “{name}” already.', { name }));
    const taken = new Set(stored.map(each => attribute(each, 'styleId')));
    // The id keeps only the letters and digits of the name: “Legal 1.1” gives `Legal11`. A name
    // made of signs alone gives `List`.
    const stem = name.replace(/[^\p{L}\p{N}]/gu, '') || 'List';
    let id = stem;
    // Different names can shrink to the same stem, so a number is added until the id is free:
    // `List`, `List1`, `List2`.
    for (let number = 1; taken.has(id); number++) id = `${stem}${number}`;
    // The list has to exist before the steps below, which look up its definition by this `numId`.
    const numId = newList(edit, 'outline', look);
    restyleLevels(edit, numId, look.levels);
    const numbering = writeMainPart(edit, 'numbering');
    // The numbering and styles parts may bind the Word namespace to different prefixes, so each
    // takes its prefix from its own root.
    const link = prefixOfRoot(numbering);
    const definition = definitionOf(edit.document, numbering, numId)!;
    // The link goes both ways: the definition names the style here, and the style's `numPr` below
    // names the list. `insertInOrder` puts the element where the order of children in a definition
    // requires it.
    insertInOrder(definition, create(`${link}:styleLink`, { [`${link}:val`]: id }));
    const prefix = prefixOfRoot(styles);
    const named = (local: string) => `${prefix}:${local}`;
    const says = (local: string, val: string | number) => create(named(local), { [named('val')]: val });
    const list = create(named('numPr'), {}, [says('numId', numId)]);
    styles.children.push(
      create(
        named('style'),
        { [named('type')]: 'numbering', [named('customStyle')]: 1, [named('styleId')]: id },
        [says('name', name), says('uiPriority', 99), create(named('pPr'), {}, [list])],
      ),
    );
    // The paragraphs join the very list that the style names, so `applyListStyle` later adds
    // others to the same one.
    return joinList(numId)(edit);
  };
