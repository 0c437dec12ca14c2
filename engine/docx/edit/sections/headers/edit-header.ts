// Headers and footers of a section: found, and made where there are none.
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { relationshipsPart } from '#core/package/relationships.ts';
import type { StoryName } from '#docx/edit/document/story-name.ts';
import { writeSection } from '#docx/edit/sections/section-properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { StoryKind } from '#docx/model/section.ts';

export type HeaderOrFooter = 'header' | 'footer';

const officeRelationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const wordNamespace = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';
const contentTypes = 'application/vnd.openxmlformats-officedocument.wordprocessingml';
const rootNames = { header: 'hdr', footer: 'ftr' } as const;

/** The header or footer that a section shows; nothing where it has none. */
export function headerStory(
  { sections }: WordDocumentModel,
  section: number,
  side: HeaderOrFooter,
  kind: StoryKind = 'default',
): StoryName | undefined {
  const set = sections?.[section]?.[side === 'header' ? 'headers' : 'footers'];
  const part = set?.[kind]?.part;
  return part === undefined ? undefined : { part, address: rootNames[side] };
}

/** Gives a section an empty header or footer of its own, in the style made for it. */
export const addHeader =
  (section: number, side: HeaderOrFooter, kind: StoryKind = 'default'): WordCommand =>
  edit => {
    newHeader(edit, section, side, kind);
    return undefined;
  };

/** The new part's name. It holds the same as the header in the part `like`, with links of its own. */
export function newHeader(
  edit: WordEdit,
  section: number,
  side: HeaderOrFooter,
  kind: StoryKind,
  like?: string,
): string {
  const { parts, prefix } = edit;
  const xml = like === undefined ? emptyHeader(edit, side) : serialize(first(parts.read(like))!);
  const { part, id } = addStory(edit, side, xml);
  const links = like === undefined ? '' : relationshipsPart(like);
  if (links !== '' && parts.has(links)) parts.take(relationshipsPart(part), parts.bytes(links));
  refer(writeSection(edit, section), `${side}Reference`, kind, id, edit, prefix);
  return part;
}

/** An empty header or footer that no section shows yet, by the id that leads there. */
export const blankHeader = (edit: WordEdit, side: HeaderOrFooter): string =>
  addStory(edit, side, emptyHeader(edit, side)).id;

function addStory(
  { parts, document }: WordEdit,
  side: HeaderOrFooter,
  xml: string,
): { readonly part: string; readonly id: string } {
  const main = document.model.part;
  const folder = main.slice(0, main.lastIndexOf('/') + 1);
  let number = 1;
  while (parts.has(`${folder}${side}${number}.xml`)) number++;
  const part = parts.add(`${folder}${side}${number}.xml`, xml, `${contentTypes}.${side}+xml`);
  return { part, id: parts.relate(main, side, part) };
}

function emptyHeader(edit: WordEdit, side: HeaderOrFooter): string {
  const style = ensureStyle(edit, side === 'header' ? 'Header' : 'Footer');
  const look = style ? `<w:pPr><w:pStyle w:val="${style}"/></w:pPr>` : '';
  const root = rootNames[side];
  return `<w:${root} xmlns:w="${wordNamespace}" xmlns:r="${officeRelationships}"><w:p>${look}</w:p></w:${root}>`;
}

function refer(
  section: LosslessNode,
  name: string,
  kind: StoryKind,
  id: string,
  edit: WordEdit,
  prefix: string,
): void {
  const kept = elements(section, name).find(each => (attribute(each, 'type') ?? 'default') === kind);
  const reference = create(`${prefix}:${name}`, {
    [`${prefix}:type`]: kind,
    [`${relationshipPrefix(edit)}:id`]: id,
  });
  const at = kept ? section.children.indexOf(kept) : 0;
  opened(section).children.splice(at, kept ? 1 : 0, reference);
}

/** The prefix under which the main part writes relationship ids; declared there when nothing was related so far. */
function relationshipPrefix(edit: WordEdit): string {
  const { document } = edit;
  const { part } = document.model;
  const isOpen = document.story.part === part;
  const root = first(isOpen ? document.tree : edit.parts.read(part))!;
  const declared = /xmlns:([\w.-]+)=["'][^"']*\/officeDocument\/(?:2006\/)?relationships["']/.exec(root.open);
  if (declared) return declared[1]!;
  const written = isOpen ? edit.open([root]) : first(edit.parts.write(part))!;
  written.open = written.open.replace(/>$/, ` xmlns:r="${officeRelationships}">`);
  return 'r';
}
