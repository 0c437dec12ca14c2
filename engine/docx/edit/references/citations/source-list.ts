// The sources that a document keeps, and the style in which it cites them.
import { newGuid } from '#core/bytes/new-guid.ts';
import { remembered } from '#core/lists/remembered.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize, tagPrefix } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import type { ResolvedRelationship } from '#core/package/relationships.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type CitationStyleName, citationStyles } from './citation-styles.ts';
import { type BibliographySource, readSource, SOURCES_NAMESPACE, writeSource } from './source.ts';

export interface SourceList {
  readonly style: CitationStyleName;
  readonly sources: readonly BibliographySource[];
}

const latin = new TextDecoder('latin1');

/** The parts that hold sources; a damaged one is passed over. */
function sourceParts(pkg: OfficePackage): readonly string[] {
  return pkg.partNames().filter(name => {
    if (!/^customXml\/[^/]+\.xml$/i.test(name) || !latin.decode(pkg.bytes(name)).includes(SOURCES_NAMESPACE))
      return false;
    return listRoot(pkg, name) !== undefined;
  });
}

function listRoot(pkg: OfficePackage, part: string): LosslessNode | undefined {
  try {
    const root = first(storedTree(pkg, part));
    return root && hasLocalName(root, 'Sources') ? root : undefined;
  } catch {
    return undefined;
  }
}

/** Whether a document's link leads to its list of sources. */
export const holdsSources = (pkg: OfficePackage, link: ResolvedRelationship): boolean =>
  !link.external && /\/customXml$/.test(link.type) && sourceParts(pkg).includes(pkg.partName(link.target));

export const documentSources = remembered((pkg: OfficePackage): SourceList => {
  const roots = sourceParts(pkg).map(part => listRoot(pkg, part)!);
  const last = roots.at(-1);
  return {
    style: last ? styleOf(last) : 'APA',
    sources: roots.flatMap(root => elements(root, 'Source').map(readSource)),
  };
});

/** Documents name the file of their style, with or without its folder. */
function styleOf(root: LosslessNode): CitationStyleName {
  const said = attribute(root, 'SelectedStyle') ?? attribute(root, 'StyleName') ?? '';
  const file = said.replace(/^.*[\\/]/, '').toLowerCase();
  const names = Object.keys(citationStyles) as CitationStyleName[];
  return (
    names.find(name => citationStyles[name].file.toLowerCase() === file) ??
    names.find(name => name === said) ??
    names.find(name => said.toLowerCase().includes(name.toLowerCase())) ??
    'APA'
  );
}

const propertiesNamespace = 'http://schemas.openxmlformats.org/officeDocument/2006/customXml';

/** The list that an edit made, which the document doesn't have yet. */
const addedLists = new WeakMap<WordEdit, string>();

/** The root of the document's list, to be written; the part is made when there is none. */
function ownList(edit: WordEdit): LosslessNode {
  const { parts, document } = edit;
  const known = sourceParts(document.package)[0] ?? addedLists.get(edit);
  if (known) return first(parts.write(known))!;
  const added = parts.add('customXml/item1.xml', emptyList('APA'), 'application/xml');
  addedLists.set(edit, added);
  const id = newGuid();
  const properties = `<ds:datastoreItem ds:itemID="${id}" xmlns:ds="${propertiesNamespace}"><ds:schemaRefs><ds:schemaRef ds:uri="${SOURCES_NAMESPACE}"/></ds:schemaRefs></ds:datastoreItem>`;
  const about = parts.add(
    added.replace(/item(\d+)/, 'itemProps$1'),
    properties,
    'application/vnd.openxmlformats-officedocument.customXmlProperties+xml',
  );
  parts.relate(added, 'customXmlProps', about);
  parts.relate(document.model.part, 'customXml', added);
  return first(parts.write(added))!;
}

const emptyList = (style: CitationStyleName): string =>
  `<b:Sources SelectedStyle="\\${citationStyles[style].file}" StyleName="${style}" xmlns:b="${SOURCES_NAMESPACE}"></b:Sources>`;

/** Adds a source, or writes it anew in place of the one that was called `previous`. */
export const putSource =
  (source: BibliographySource, previous?: string): WordCommand =>
  edit => {
    putInList(ownList(edit), source, previous);
    return undefined;
  };

export const removeSource =
  (tag: string): WordCommand =>
  edit => {
    const root = ownList(edit);
    const found = entryOf(root, tag);
    if (found) remove(root, found);
    return undefined;
  };

export const setCitationStyle =
  (style: CitationStyleName): WordCommand =>
  edit => {
    const root = ownList(edit);
    setAttribute(root, 'SelectedStyle', `\\${citationStyles[style].file}`);
    setAttribute(root, 'StyleName', style);
    return undefined;
  };

const entryOf = (root: LosslessNode, tag: string) =>
  elements(root, 'Source').find(each => readSource(each).tag === tag);

function putInList(root: LosslessNode, source: BibliographySource, previous = source.tag): void {
  const known = entryOf(root, previous);
  if (source.tag !== previous && entryOf(root, source.tag))
    throw new UserFacingError(tr('This source tag already exists.'));
  const prefix = tagPrefix(root);
  const node = known ?? create(`${prefix}Source`);
  writeSource(node, source, prefix);
  if (!known) {
    const guid = create(`${prefix}Guid`, {}, [newGuid()]);
    opened(node).children.push(guid);
    opened(root).children.push(node);
  }
}

/** The sources of a list that stands in a file of its own; none where it holds no such list. */
export function sourcesIn(xml: string | undefined): readonly BibliographySource[] {
  const root = xml?.includes(SOURCES_NAMESPACE) ? first(parseLossless(xml)) : undefined;
  return root && hasLocalName(root, 'Sources') ? elements(root, 'Source').map(readSource) : [];
}

/** Such a list with one source more, or one written anew. */
export function withSource(xml: string | undefined, source: BibliographySource): string {
  const tree = parseLossless(xml?.includes(SOURCES_NAMESPACE) ? xml : emptyList('APA'));
  putInList(first(tree)!, source);
  return serialize(tree);
}

/** Such a list with a source that is new. Another one that went by its name stays: each document gives names by itself. */
export function withNewSource(xml: string | undefined, source: BibliographySource): string {
  const known = sourcesIn(xml);
  const tags = known.map(({ tag }) => tag);
  const own = known.find(({ tag }) => tag === source.tag);
  const isOther = own && (own.title !== source.title || own.author !== source.author);
  return withSource(xml, isOther ? { ...source, tag: freeTag(source, tags) } : source);
}

/** Such a list without one of its sources. */
export function withoutSource(xml: string | undefined, tag: string): string {
  const tree = parseLossless(xml?.includes(SOURCES_NAMESPACE) ? xml : emptyList('APA'));
  const root = first(tree)!;
  const found = entryOf(root, tag);
  if (found) remove(root, found);
  return serialize(tree);
}

/** A name for a new source that no other has: the author's beginning and the year. */
export function freeTag({ author, title, year }: BibliographySource, taken: readonly string[]): string {
  const stem = (author || title).replace(/[^\p{L}\p{N}]/gu, '').slice(0, 3) + year.slice(-2) || 'Src';
  let tag = stem;
  for (let number = 1; taken.includes(tag); number++) tag = `${stem}${number}`;
  return tag;
}
