// Brings masters and layouts of another deck into a deck.
import { addLink, linkedPart } from '#pptx/building/package-links.ts';
import type { CatalogMaster, PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { cloneRelatedPartGraph } from '#pptx/stored/copied-parts/copy-related.ts';
import { patchXmlAttribute } from '#pptx/stored/markup/attributes.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { nextSourceNumericId } from '#pptx/stored/registration/numeric-ids.ts';
import {
  appendNativeSourceRegistration,
  nativeSourceRegistrationList,
  type RegistrationKind,
  sourceRegistrationIds,
} from '#pptx/stored/registration/registration-list.ts';
import { type LayoutMatches, namesakes } from './match-masters.ts';

/** Adds a master with its theme and all its layouts, and gives the copy of each layout. */
export function copyMaster(builder: PptxBuilder, source: PptxBuilder, master: CatalogMaster): LayoutMatches {
  const used = usedIds(builder);
  const copies = new Map<string, string>();
  const route = { parts: builder.parts, sourceParts: source.parts };
  const copy = cloneRelatedPartGraph(route, master.partPath, copies);
  const text = builder.getPartXml(copy)!;
  const entries = nativeSourceRegistrationList(text, 'layout')?.entries ?? [];
  const renumbered = entries.map(entry => ({
    start: entry.start,
    end: entry.end,
    text: patchXmlAttribute(entry.xml, 'id', takeId(used)),
  }));
  builder.setPartXml(copy, spliced(text, renumbered));
  register(builder, 'master', builder.presentationPartPath, copy, takeId(used));
  return new Map(master.layouts.map(({ partPath }) => [partPath, copies.get(partPath)!]));
}

/**
 * The layout of a master that stands for one of another deck: the one of its name, else one for the same purpose. When
 * there is neither, the layout itself comes along and takes on the master's design.
 */
export function layoutUnder(
  builder: PptxBuilder,
  master: CatalogMaster,
  source: PptxBuilder,
  layoutPath: string,
): string {
  const text = source.getPartXml(layoutPath) ?? '';
  const named = namesakes(
    master.layouts,
    /<(?:[\w.-]+:)?cSld\s[^>]*?name="([^"]*)"/.exec(text)?.[1] ?? '',
  )[0];
  if (named !== undefined) return named.partPath;
  const purpose = purposeOf(text);
  const alike = master.layouts.find(
    each => purpose !== undefined && purposeOf(builder.getPartXml(each.partPath) ?? '') === purpose,
  );
  if (alike !== undefined) return alike.partPath;
  const sourceMaster = linkedPart(source.parts, layoutPath, 'slideMaster') ?? '';
  const copies = new Map([[sourceMaster, master.partPath]]);
  const route = { parts: builder.parts, sourceParts: source.parts };
  const copy = cloneRelatedPartGraph(route, layoutPath, copies);
  registerLayout(builder, master.partPath, copy);
  return copy;
}

/** What a layout is for, such as "titleOnly"; nothing for one that somebody made. */
function purposeOf(layout: string): string | undefined {
  const type = /<(?:[\w.-]+:)?sldLayout\s[^>]*?\stype="(\w+)"/.exec(layout)?.[1];
  return type === 'cust' ? undefined : type;
}

function usedIds(builder: PptxBuilder): Set<string> {
  const masters = builder.getSlideMasterCatalog().map(master => builder.getPartXml(master.partPath)!);
  return new Set(sourceRegistrationIds([builder.getPresentationXml(), ...masters]).map(String));
}

function takeId(used: Set<string>): string {
  const id = nextSourceNumericId(used);
  used.add(id);
  return id;
}

/** Makes a layout the last one of its master. */
export function registerLayout(builder: PptxBuilder, master: string, path: string): void {
  register(builder, 'layout', master, path, takeId(usedIds(builder)));
}

const relationshipKinds = { master: 'slideMaster', layout: 'slideLayout' } as const;
const entries = { master: 'sldMasterId', layout: 'sldLayoutId' } as const;

function register(
  builder: PptxBuilder,
  kind: RegistrationKind,
  owner: string,
  path: string,
  id: string,
): void {
  const relationshipId = addLink(builder.parts, owner, relationshipKinds[kind], path);
  const entry = `<p:${entries[kind]} id="${id}" r:id="${relationshipId}"/>`;
  builder.setPartXml(owner, appendNativeSourceRegistration(builder.getPartXml(owner)!, kind, entry));
}
