// Takes a style out of the document, and out of all that names it.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { opened, remove } from '#core/lossless/edit.ts';
import { elements, first, valueIn, walkShared } from '#core/lossless/find.ts';
import { anyLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { partsWithStyles } from './used-styles.ts';

const NAMES = ['pStyle', 'rStyle'];

/** Its text looks like text without a style again. Fails for a style that every document has. */
export const deleteStyle =
  (id: string): WordCommand =>
  edit => {
    const root = opened(writeMainPart(edit, 'styles'));
    const styles = elements(root, 'style');
    const isOwn = (each: LosslessNode) => /^(?:1|true|on)$/.test(attribute(each, 'customStyle') ?? '');
    const style = styles.find(each => attribute(each, 'styleId') === id);
    if (!style || !isOwn(style))
      throw new UserFacingError(
        tr('Only styles of your own can be deleted. This one comes with the program.'),
      );
    // A paragraph style and its twin for single words are one to the person.
    const twin = styles.find(each => attribute(each, 'styleId') === valueIn(style, 'link') && isOwn(each));
    const gone = new Set([style, ...(twin ? [twin] : [])]);
    const ids = new Set([...gone].map(each => attribute(each, 'styleId')!));
    for (const each of gone) remove(root, each);
    for (const each of elements(root, 'style')) rebase(each, ids, valueIn(style, 'basedOn'));
    forgetInText(edit, ids);
    return undefined;
  };

/** What went by a deleted style goes by the one below it. */
function rebase(style: LosslessNode, ids: ReadonlySet<string>, base: string | undefined): void {
  for (const each of elements(style)) {
    if (!anyLocalName(each, ['basedOn', 'next', 'link']) || !ids.has(attribute(each, 'val') ?? '')) continue;
    if (anyLocalName(each, ['basedOn']) && base !== undefined)
      setAttribute(each, attributeName(each, 'val')!, base);
    else remove(style, each);
  }
}

/** Only blocks that name the styles are written. */
function forgetInText(edit: WordEdit, ids: ReadonlySet<string>): void {
  const { document, parts } = edit;
  const isNamed = (node: LosslessNode) =>
    NAMES.some(name => walkShared(node, name).some(each => ids.has(attribute(each, 'val') ?? '')));
  const root = first(document.tree)!;
  const body = first(root, 'body');
  const path = body ? [root, body] : [root];
  for (const block of elements(path.at(-1)!).filter(isNamed)) forget(edit.own([...path, block]), ids);
  for (const part of partsWithStyles(document))
    if (part !== document.story.part && isNamed(parts.read(part))) forget(parts.write(part), ids);
}

function forget(node: LosslessNode, ids: ReadonlySet<string>): void {
  for (const each of elements(node)) {
    if (anyLocalName(each, NAMES) && ids.has(attribute(each, 'val') ?? '')) remove(node, each);
    else forget(each, ids);
  }
}
