// Pasted citations bring the sources along that they cite.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { type BibliographySource, sourceTexts } from '#docx/edit/references/citations/source.ts';
import { documentSources, freeTag, putSource } from '#docx/edit/references/citations/source-list.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

/**
 * Compares all but the tag as such, so that `carrySources` can find a book that stands here under
 * another tag.
 */
const isSame = (a: BibliographySource, b: BibliographySource) =>
  a.author === b.author && a.type === b.type && sourceTexts.every(name => a[name] === b[name]);

/** Of two books with one name, the pasted one gets another, and so do its citations. */
export function carrySources(edit: WordEdit, blocks: readonly LosslessNode[], from: OfficePackage): void {
  // Each `instrText` is a code of its own here, so one that holds only a `\m` switch, which cites
  // a further source, has to pass as well.
  const codes = blocks.flatMap(codesIn).filter(({ text }) => /CITATION|\\m/i.test(text));
  if (codes.length === 0) return;
  const known = [...documentSources(edit.document.package).sources];
  const renamed = new Map<string, string>();
  for (const source of documentSources(from).sources) {
    // The tag must stand as a whole word: in `CITATION Smi20 \l 1033` the tag `Smi20` is found,
    // but `Smi2` is not.
    const mentions = new RegExp(`(\\s)${escaped(source.tag)}(?=\\s|$)`);
    if (!source.tag || !codes.some(({ text }) => mentions.test(text))) continue;
    const own = known.find(({ tag }) => tag === source.tag);
    if (own && isSame(own, source)) continue;
    const tags = known.map(({ tag }) => tag);
    const same = known.find(each => isSame(each, source));
    // A book that is here under another tag lends that tag. Otherwise a tag that a different book
    // has here gives way to a free one, and an unused tag stays.
    const tag = same?.tag ?? (own ? freeTag(source, tags) : source.tag);
    if (tag !== source.tag) renamed.set(source.tag, tag);
    if (same) continue;
    // Later sources of the same paste must see this tag as taken.
    known.push({ ...source, tag });
    putSource({ ...source, tag })(edit);
  }
  if (renamed.size === 0) return;
  const words = [...renamed.keys()].map(escaped).join('|');
  // All tags are replaced in one pass, so a new tag that equals another old one isn't renamed
  // again. The blank behind a tag is only looked at, and can still stand before the next tag.
  const mentioned = new RegExp(`(\\s)(${words})(?=\\s|$)`, 'g');
  for (const { text, write } of codes)
    write(text.replace(mentioned, (_, blank: string, tag: string) => blank + renamed.get(tag)!));
}

const escaped = (tag: string) => tag.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

interface StoredCode {
  readonly text: string;
  readonly write: (text: string) => void;
}

const codesIn = (block: LosslessNode): readonly StoredCode[] => [
  ...walk(block, 'instrText').map(node => ({
    text: node.children.join(''),
    write: (text: string) => {
      // The whole content of the node gives way to one piece of text.
      node.children = [text];
    },
  })),
  ...walk(block, 'fldSimple').map(node => ({
    text: attribute(node, 'instr') ?? '',
    write: (text: string) => setAttribute(node, attributeName(node, 'instr')!, text),
  })),
];
