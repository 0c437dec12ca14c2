// What is copied becomes a small document of its own, with the styles, lists and pictures that it refers to. Pasting
// reads it like any other document.
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { linkedPlace, type ResolvedRelationship, relationshipsPart } from '#core/package/relationships.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { savedDrawingId } from '#docx/edit/clipboard/carried/carried-diagrams.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordSelection } from '#docx/edit/document/positions.ts';
import { holdsSources } from '#docx/edit/references/citations/source-list.ts';
import { selectedBlocks } from './selected-blocks.ts';

/**
 * Tested against the end of a relationship type, so the start of the type's URI does not matter.
 * Text reaches these parts without naming a relationship id, so a search for ids would not find
 * them.
 */
const SHARED = /\/(?:styles|numbering|theme|fontTable|footnotes|endnotes|comments|commentsExtended)$/;
const namespace = 'http://schemas.openxmlformats.org/package/2006/relationships';
const utf8 = (text: string) => new TextEncoder().encode(text);

export const copiedDocument = (document: WordEditingDocument, selection: WordSelection): Uint8Array =>
  documentOf(document, selectedBlocks(document, selection));

/** A document of these blocks alone. */
export function documentOf(document: WordEditingDocument, blocks: readonly LosslessNode[]): Uint8Array {
  const { package: pkg, model, story, tree } = document;
  const main = model.part;
  const root = first(tree)!;
  // Swaps only the local name and keeps the prefix: a root `w:hdr` gives `w:document` and
  // `w:body`.
  const named = (local: string) => root.name.replace(localName(root), local);
  const name = named('document');
  const body = create(named('body'), {}, blocks);
  // The opening tag keeps the root's attributes, so prefixes declared there still resolve inside
  // the blocks.
  const xml = serialize({
    name,
    open: root.open.replace(root.name, name),
    close: `</${name}>`,
    children: [body],
  } satisfies LosslessNode);
  // Ids in the blocks belong to the part of their story, which need not be the main one.
  const links = pkg.relationships(story.part);
  // The quotes keep `rId1` from matching inside `"rId10"`.
  const mentioned = links.filter(({ id }) => xml.includes(`"${id}"`));
  // Ids of further links that a mentioned one depends on; the text itself need not name them.
  const drawings = new Set(mentioned.map(link => savedDrawingId(pkg, link)));
  const used = links.filter(link => mentioned.includes(link) || drawings.has(link.id));
  const ids = new Set(used.map(({ id }) => id));
  const cites = /CITATION/i.test(xml);
  // These come from the main part whatever the story. One that is already in `used` is left out,
  // since an id may stand only once among a part's relationships.
  const shared = pkg
    .relationships(main)
    .filter(each => SHARED.test(each.type) || (cites && holdsSources(pkg, each)))
    .filter(each => !ids.has(each.id) && !each.external);
  const kept = [...used, ...shared].filter(
    each => each.external || pkg.has(each.target) || linkedPlace(each) !== undefined,
  );
  const parts = pkg.partVersions();
  // Starting with the main part stops the walk at any link back to it, which would otherwise bring
  // in everything the whole document refers to.
  const reached = new Set(['[Content_Types].xml', '_rels/.rels', main, relationshipsPart(main)]);
  for (const { external, target } of kept) if (!external) addReachable(pkg, target, reached);
  // The last two entries must follow the spread, as they replace the full text and its
  // relationships.
  return OfficePackage.fromParts({
    ...Object.fromEntries(Object.entries(parts).filter(([part]) => reached.has(part))),
    [main]: utf8(`<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n${xml}`),
    [relationshipsPart(main)]: utf8(relationshipsXml(kept)),
  }).toBytesView();
}

/** A part, its relationships, and all that these lead to. */
function addReachable(pkg: OfficePackage, part: string, kept: Set<string>): void {
  const stored = pkg.partName(part);
  // Also ends the recursion where parts refer to each other in a circle.
  if (kept.has(stored) || !pkg.has(stored)) return;
  kept.add(stored);
  const links = pkg.partName(relationshipsPart(stored));
  if (pkg.has(links)) kept.add(links);
  for (const { external, target } of pkg.relationships(stored))
    if (!external) addReachable(pkg, target, kept);
}

function relationshipsXml(links: readonly ResolvedRelationship[]): string {
  const entries = links.map(({ id, type, external, target }) => {
    // A leading slash makes the target count from the package root: `word/media/a.png` becomes
    // `/word/media/a.png`, wherever the main part lies.
    const to = escapeXml(external ? target : `/${target}`);
    return `<Relationship Id="${id}" Type="${type}" Target="${to}"${external ? ' TargetMode="External"' : ''}/>`;
  });
  return `<Relationships xmlns="${namespace}">${entries.join('')}</Relationships>`;
}
