// Which masters and layouts a presentation has, and in which order.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { copyMaster } from '#pptx/building/other-decks/copy-design.ts';
import { linkedPart, linksOf, removeLinks } from '#pptx/building/package-links.ts';
import type { CatalogMaster, PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import {
  type RegistrationKind,
  removeNativeSourceRegistration,
  reorderNativeSourceRegistrations,
} from '#pptx/stored/registration/registration-list.ts';
import { releasePart } from '#pptx/stored/unused-parts/prune.ts';
import { mastersUsedBySlides, removeMaster } from './unused-masters.ts';

/** The master of that part. Fails when the deck has no such master. */
export function masterAt(builder: PptxBuilder, path: string): CatalogMaster {
  const found = builder.getSlideMasterCatalog().find(master => master.partPath === path);
  if (found === undefined) throw new Error(`Slide master ${path} was not found`);
  return found;
}

/** The master behind a slide. */
export function masterOfSlide(builder: PptxBuilder, slide: string): string {
  const layout = linkedPart(builder.parts, slide, 'slideLayout');
  const master = layout && linkedPart(builder.parts, layout, 'slideMaster');
  if (master === undefined) throw new Error(`Slide ${slide} has no master`);
  return master;
}

export interface CopiedMaster {
  readonly master: CatalogMaster;
  /** From each layout of the original to its copy. */
  readonly layouts: ReadonlyMap<string, string>;
}

/** Adds a copy of a master with its layouts and theme, from this presentation or another one. */
export function addMasterCopy(
  scope: EditScope,
  source: PptxBuilder,
  path: string,
  name?: string,
): CopiedMaster {
  const { builder } = scope;
  const layouts = copyMaster(builder, source, masterAt(source, path));
  const master = builder.getSlideMasterCatalog().at(-1)!;
  if (name) renameMaster(scope, master.partPath, name);
  return { master, layouts };
}

/** Gives a master another number in the presentation's list. */
export function renumberMaster(scope: EditScope, { id: before, partPath }: CatalogMaster, id: string): void {
  const { builder } = scope;
  const catalog = builder.getSlideMasterCatalog();
  const taken = catalog.flatMap(master => [master.id, ...master.layouts.map(layout => layout.id)]);
  if (taken.includes(id)) throw new Error(`Master registration ID already exists: ${id}`);
  editPart(scope, builder.presentationPartPath, root => {
    const entries = elements(first(root, 'sldMasterIdLst') ?? root, 'sldMasterId');
    const entry = entries.find(each => attribute(each, 'id') === before);
    if (entry === undefined) throw new Error(`${partPath} is not registered`);
    setAttribute(entry, 'id', id);
  });
}

/** People know a master by the name of its theme. */
export function renameMaster(scope: EditScope, master: string, name: string): void {
  const theme = linkedPart(scope.parts, master, 'theme');
  if (theme === undefined) throw new Error(`${master} has no theme`);
  editPart(scope, theme, root => setAttribute(root, 'name', name));
}

export function renameLayout(scope: EditScope, layout: string, name: string): void {
  editPart(scope, layout, root => setAttribute(first(root, 'cSld') ?? root, 'name', name));
}

/** Removes a master with its layouts. Fails while slides use it, and for the last one. */
export function deleteMaster({ builder }: EditScope, path: string): void {
  masterAt(builder, path);
  if (mastersUsedBySlides(builder).has(path)) throw new Error(`Slide master ${path} is in use`);
  if (builder.getSlideMasterCatalog().length < 2) throw new Error('A presentation needs a slide master');
  removeMaster(builder, path);
}

/** Removes a layout. Fails while slides use it, and for the last one of its master. */
export function deleteLayout({ builder }: EditScope, path: string): void {
  const { parts } = builder;
  const master = builder
    .getSlideMasterCatalog()
    .find(({ layouts }) => layouts.some(layout => layout.partPath === path));
  if (master === undefined) throw new Error(`Slide layout ${path} was not found`);
  const isUsed = builder.getSlidePartPaths().some(slide => linkedPart(parts, slide, 'slideLayout') === path);
  if (isUsed) throw new Error(`Slide layout ${path} is in use`);
  if (master.layouts.length < 2) throw new Error('A slide master needs a layout');
  const owner = master.partPath;
  const links = linksOf(parts, owner).filter(link => link.target === path);
  for (const { id } of links)
    builder.setPartXml(owner, removeNativeSourceRegistration(builder.getPartXml(owner)!, 'layout', id));
  removeLinks(parts, owner, new Set(links.map(({ id }) => id)));
  releasePart(parts, path);
}

/** Puts the masters of the presentation, or the layouts of a master, into the order of these parts. */
export function reorderRegistered(
  scope: EditScope,
  owner: string,
  kind: RegistrationKind,
  ordered: readonly string[],
): void {
  const links = linksOf(scope.parts, owner).filter(link => !link.external);
  const relationship = kind === 'master' ? 'slideMaster' : 'slideLayout';
  const known = links.filter(link => link.kind === relationship);
  const ids = ordered.map(path => known.find(link => link.target === scope.part(path))?.id);
  const isWhole = new Set(ids).size === known.length && ids.length === known.length;
  if (!isWhole || ids.includes(undefined))
    throw new Error('Reorder must contain every registered source part exactly once');
  scope.rewrite(owner, text => reorderNativeSourceRegistrations(text, kind, ids as string[]));
}
