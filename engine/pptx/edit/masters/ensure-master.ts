// Gives a presentation its notes or handout master when something needs it.
import { addLink, linkedPart, linksOf, removeLinks } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { deckLanguage } from '#pptx/edit/presentation/language.ts';
import { withRootChild } from '#pptx/edit/presentation/root-children.ts';
import { ensureContentTypeOverride } from '#pptx/stored/links/edit-content-types.ts';
import { nextRelatedPartPath } from '#pptx/stored/links/edit-relationships.ts';
import { relsPathFor } from '#pptx/stored/links/part-paths.ts';
import { readAttributes } from '#pptx/stored/markup/attributes.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { defaultHandoutMasterXml, defaultNotesMasterXml } from './stock-masters.ts';

/**
 * Finds the notes or handout master of a presentation, or builds one and registers it. Both kinds
 * take the same path through one function, steered by a table. A new master is written as a part
 * with its content type, receives a copy of a theme, and is then linked from the presentation and
 * entered in its list. That last order matters, because the list entry holds the id that the link
 * returns. When a master is found, it is returned as it is and the options have no effect.
 */
export interface MasterOptions {
  readonly lang?: string;
  /** What its date shows. */
  readonly date?: string;
}

/**
 * Each key serves as link kind, as stem of the file name and, with Id added, as element name of
 * the list entry.
 */
const kinds = {
  notesMaster: { folder: 'notesMasters', list: 'notesMasterIdLst', write: defaultNotesMasterXml },
  handoutMaster: { folder: 'handoutMasters', list: 'handoutMasterIdLst', write: defaultHandoutMasterXml },
} as const;

type MasterKind = keyof typeof kinds;

/**
 * Themes belong to DrawingML in general, so their content type lacks the presentationml prefix
 * that the masters have.
 */
const contentType = (name: string) =>
  `application/vnd.openxmlformats-officedocument.${name === 'theme' ? name : `presentationml.${name}`}+xml`;

/** The deck's notes master; made when there is none. */
export function ensureNotesMaster(builder: PptxBuilder, options: MasterOptions = {}): string {
  return ensureMaster(builder, 'notesMaster', options);
}

/** The deck's handout master; made when there is none. */
export function ensureHandoutMaster(builder: PptxBuilder, options: MasterOptions = {}): string {
  return ensureMaster(builder, 'handoutMaster', options);
}

function ensureMaster(builder: PptxBuilder, kind: MasterKind, options: MasterOptions): string {
  const { parts, presentationPartPath } = builder;
  const existing = linkedPart(parts, presentationPartPath, kind);
  if (existing !== undefined) return existing;
  const { folder, list, write } = kinds[kind];
  const lang = options.lang ?? deckLanguage(builder);
  const path = nextRelatedPartPath(parts, `/ppt/${folder}/${kind}0.xml`);
  // The language is settled first because it also decides how today's date is written.
  const date = options.date ?? new Date().toLocaleDateString(lang);
  builder.setPartXml(path, write({ lang, date, ...notesSize(builder) }));
  ensureContentTypeOverride(parts, path, contentType(kind));
  linkThemeCopy(builder, path);
  // An entry whose master is missing gives way to the new one.
  const broken = linksOf(parts, presentationPartPath).filter(link => link.kind === kind);
  // No link of this kind led to a master above, so those still present are dropped before the new
  // one is added.
  removeLinks(parts, presentationPartPath, new Set(broken.map(link => link.id)));
  const id = addLink(parts, presentationPartPath, kind, path);
  const entry = `<p:${list}><p:${kind}Id r:id="${id}"/></p:${list}>`;
  builder.setPresentationXml(withRootChild(builder.getPresentationXml(), list, entry));
  return path;
}

export function notesSize(builder: PptxBuilder): { readonly width: number; readonly height: number } {
  const size = rootElement(builder.getPresentationXml()).children.find(each => each.localName === 'notesSz');
  // A missing, zero or unreadable side falls back on its own to the default, 7.5 by 10 inches at
  // 914,400 units per inch.
  const { cx, cy } = readAttributes(size?.xml ?? '');
  return { width: Number(cx) || 6_858_000, height: Number(cy) || 9_144_000 };
}

/** Each master has a theme of its own: a copy of the one that the slides have. */
function linkThemeCopy(builder: PptxBuilder, master: string): void {
  const { parts, presentationPartPath } = builder;
  const first = linkedPart(parts, presentationPartPath, 'slideMaster');
  // The theme of the first slide master is preferred; the presentation's own theme link serves
  // when there is no such master or it has no theme. With neither, the new master gets no theme
  // link.
  const theme =
    (first && linkedPart(parts, first, 'theme')) ?? linkedPart(parts, presentationPartPath, 'theme');
  if (theme === undefined) return;
  const copy = nextRelatedPartPath(parts, theme);
  parts.set(copy, parts.get(theme)!);
  // The theme's links are taken over unchanged, so parts they point to, such as pictures, are
  // shared and not copied.
  const links = parts.get(relsPathFor(theme));
  if (links !== undefined) parts.set(relsPathFor(copy), links);
  ensureContentTypeOverride(parts, copy, contentType('theme'));
  addLink(parts, master, 'theme', copy);
}
