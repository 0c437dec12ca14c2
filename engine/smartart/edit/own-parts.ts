// Copies of a diagram may begin with the same parts. Whoever changes one of them means that one alone.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { walk, walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { copyPart } from '#core/package/copy-part.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { diagramIn } from './stored-diagram.ts';

/**
 * Gives the diagram of a frame parts of its own where another frame shows them, too. `frame` is to be changed: it names the
 * new ones then. `tree` is what the owner holds now.
 */
export function ownDiagram(
  parts: StagedParts,
  owner: string,
  frame: LosslessNode,
  tree = parts.read(owner),
): void {
  const diagram = diagramIn(parts, owner, frame);
  const [names] = walk(frame, 'relIds');
  if (!diagram || !names || !isShared(parts, owner, diagram.data, tree)) return;
  const copied = (part: string) => {
    const copy = copyPart(parts, parts, part, {
      standIn: ({ type, target }) => (type.endsWith('/image') || !parts.has(target) ? target : undefined),
    });
    const { type } = parts.relationships(owner).find(link => parts.partName(link.target) === part)!;
    return { copy, id: parts.relate(owner, type, copy) };
  };
  const { data, layout, quickStyle, colors, drawing } = diagram;
  const own = copied(data);
  for (const [name, id] of [
    ['dm', own.id],
    ['lo', layout && copied(layout).id],
    ['qs', quickStyle && copied(quickStyle).id],
    ['cs', colors && copied(colors).id],
  ] as const)
    if (id) setAttribute(names, attributeName(names, name)!, id);
  const [saved] = drawing ? walk(parts.write(own.copy), 'dataModelExt') : [];
  if (saved && drawing) setAttribute(saved, 'relId', copied(drawing).id);
}

function isShared(parts: StagedParts, owner: string, data: string, tree: LosslessNode): boolean {
  const leads = (from: string) =>
    parts.relationships(from).filter(link => !link.external && parts.partName(link.target) === data);
  const ids = new Set(leads(owner).map(({ id }) => id));
  const shown = walkShared(tree, 'relIds').filter(names => ids.has(attribute(names, 'dm') ?? ''));
  if (shown.length > 1) return true;
  return parts.partNames().some(name => {
    const [, folder, file] = /^(.*\/|)_rels\/([^/]*)\.rels$/.exec(name) ?? [];
    const from = folder === undefined ? undefined : parts.partName(`${folder}${file}`);
    return from !== undefined && from !== owner && leads(from).length > 0;
  });
}

interface Home {
  readonly parts: StagedParts;
  readonly owner: string;
}

/** Has a copy of a diagram's data bring along the saved drawing that the original has in its own home. */
export function carrySavedDrawing(copy: string, from: Home, to: Home): void {
  const id = attribute(walk(to.parts.read(copy), 'dataModelExt')[0], 'relId');
  const link = from.parts.relationships(from.owner).find(each => each.id === id);
  if (!link || link.external || !from.parts.has(link.target)) return;
  const drawing = copyPart(to.parts, from.parts, link.target);
  const [saved] = walk(to.parts.write(copy), 'dataModelExt');
  setAttribute(saved!, 'relId', to.parts.relate(to.owner, link.type, drawing));
}
