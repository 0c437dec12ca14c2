// Styles that pasted text needs, brought along where the document lacks them.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { withOwnPrefix } from '#docx/edit/clipboard/own-prefix.ts';
import { mainPartRoot, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { carryNamespaces } from './carried-namespaces.ts';

const NAMING = ['pStyle', 'rStyle', 'tblStyle'];

/**
 * Text gets the document's own style of the same name, whatever its id: in each language, and in each program, ids are
 * others. Answers the styles that came along, by the ids that they had.
 */
export function carryStyles(
  edit: WordEdit,
  texts: readonly LosslessNode[],
  source: LosslessNode | undefined,
): ReadonlyMap<string, LosslessNode> {
  const copies = new Map<string, LosslessNode>();
  if (!source) return copies;
  const own = new OwnStyles(mainPartRoot(edit, 'styles'));
  const stored = new Map(elements(source, 'style').map(style => [attribute(style, 'styleId'), style]));
  const added: LosslessNode[] = [];
  const idFor = (id: string): string => {
    const style = stored.get(id);
    if (!style) return id;
    const known = own.idOf(style);
    if (known !== undefined) return known;
    added.push(style);
    return own.add(style);
  };
  for (const text of texts) nameStyles(text, NAMING, idFor);
  if (added.length === 0) return copies;
  const root = opened(writeMainPart(edit, 'styles'));
  // A style brings along those that it is based on, linked to and followed by.
  for (const style of added) {
    const copy = withOwnPrefix(cloneTree(style), source, prefixOfRoot(root));
    setAttribute(copy, attributeName(copy, 'styleId')!, own.idOf(style)!);
    const isDefault = attributeName(copy, 'default');
    if (isDefault) setAttribute(copy, isDefault, '0');
    nameStyles(copy, ['basedOn', 'link', 'next'], idFor);
    copies.set(attribute(style, 'styleId')!, copy);
  }
  carryNamespaces(added, source, root, () => root);
  root.children.push(...copies.values());
  return copies;
}

export function nameStyles(
  holder: LosslessNode,
  names: readonly string[],
  idFor: (id: string) => string,
): void {
  for (const name of names)
    for (const each of walk(holder, name)) {
      const id = attribute(each, 'val');
      const own = id === undefined ? undefined : idFor(id);
      if (own !== id) setAttribute(each, attributeName(each, 'val')!, own!);
    }
}

/** The ids of a document's styles by their names. */
export class OwnStyles {
  readonly #ids = new Set<string | undefined>();
  readonly #byName = new Map<string, string>();

  constructor(root: LosslessNode | undefined) {
    for (const style of root ? elements(root, 'style') : []) {
      const id = attribute(style, 'styleId') ?? '';
      this.#ids.add(id);
      if (!this.#byName.has(nameOf(style))) this.#byName.set(nameOf(style), id);
    }
  }

  idOf(style: LosslessNode): string | undefined {
    return this.#byName.get(nameOf(style));
  }

  /** Gives the style its own id, unless another one has it. */
  add(style: LosslessNode): string {
    const wanted = attribute(style, 'styleId')!;
    let id = wanted;
    for (let count = 1; this.#ids.has(id); count++) id = `${wanted}${count}`;
    this.#ids.add(id);
    this.#byName.set(nameOf(style), id);
    return id;
  }
}

function nameOf(style: LosslessNode): string {
  const name = attribute(first(style, 'name'), 'val') ?? attribute(style, 'styleId') ?? '';
  return `${attribute(style, 'type') ?? 'paragraph'} ${name.toLowerCase()}`;
}
