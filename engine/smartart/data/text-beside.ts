// How a new item's text looks: as that of the item beside it, where somebody gave that a look of its own.
import { attribute, attributes, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, renamed } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StoredItem } from './stored-items.ts';

/** What every text says of itself, and what programs note on the way. */
const usual = new Set(['lang', 'altLang', 'dirty', 'err', 'smtClean', 'noProof', 'kern']);

/** `item` has no text yet. */
export function lookLike(item: StoredItem, beside: StoredItem | undefined): void {
  const [body, model] = [item, beside].map(each => first(each?.point, 't'));
  const paragraph = model && elements(model, 'p')[0];
  const look = first(walk(paragraph ?? empty, 'r')[0], 'rPr') ?? first(paragraph, 'endParaRPr');
  if (!body || !paragraph || !look || !isOwn(look)) return;
  const mark = renamed(look, 'endParaRPr');
  for (const name of ['dirty', 'err']) removeAttribute(mark, name);
  const properties = elements(paragraph, 'pPr').map(cloneTree);
  const others = body.children.filter(each => !elements(body, 'p').includes(each as LosslessNode));
  body.children = [...others, create('a:p', {}, [...properties, mark])];
  // Says that the size of its text isn't the layout's.
  const isSized = attribute(first(beside!.point, 'prSet'), 'custT');
  const set = first(item.point, 'prSet');
  if (set && isSized !== undefined) setAttribute(set, 'custT', isSized);
}

const isOwn = (look: LosslessNode): boolean =>
  elements(look).length > 0 || Object.keys(attributes(look)).some(name => !usual.has(name));

const empty: LosslessNode = { name: '', open: '', close: '', children: [] };
