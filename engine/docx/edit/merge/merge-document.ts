// One document of letters, a copy for each record of a list.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, parentOf, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { writeNotes } from '#docx/edit/notes/notes-part.ts';
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type MergeBookmarks, mergedText } from './merged-text.ts';
import type { MergeCursor } from './recipients.ts';

export interface MergeOptions {
  /** Copies follow each other on the page, as in a directory. */
  readonly isList?: boolean;
}

/** Writes the body anew: a copy for each record, on pages of its own. The document isn't one to be merged any more. */
export const mergeInto =
  (cursor: MergeCursor, { isList = false }: MergeOptions = {}): WordCommand =>
  edit => {
    const body = edit.body;
    const blocks = elements(body);
    const section = blocks.find(each => hasLocalName(each, 'sectPr'));
    const pattern = blocks.filter(each => each !== section);
    // A letter begins a page, however the section of the text began.
    const ownPages = section ? cloneTree(section) : create(`${edit.prefix}:sectPr`);
    removeChildren(ownPages, 'type');
    const language = edit.document.model.defaultLanguage ?? '';
    const merged: LosslessNode[] = [];
    const ids = new FreshIds(edit);
    while (!cursor.isExhausted) {
      const start = cursor.position;
      const copy = create('copy', {}, pattern.map(cloneTree));
      const isWanted = fillFields(copy, cursor, language, edit);
      cursor.position = Math.max(cursor.position, start) + 1;
      if (!isWanted) continue;
      if (merged.length > 0) {
        if (!isList) endSection(merged, ownPages, edit.prefix);
        ids.renew(copy);
      }
      merged.push(...elements(copy));
      cursor.sequence++;
    }
    if (merged.length === 0) throw new UserFacingError(tr('No record of the list is left to be merged.'));
    body.children = [...merged, ...(isList ? (section ? [section] : []) : [ownPages])];
    return undefined;
  };

/** Each copy begins a page of its own, with headers as the first. */
function endSection(merged: LosslessNode[], section: LosslessNode, prefix: string): void {
  const last = merged.at(-1)!;
  const isFree = hasLocalName(last, 'p') && !first(first(last, 'pPr'), 'sectPr');
  const paragraph = isFree ? last : create(`${prefix}:p`);
  if (!isFree) merged.push(paragraph);
  let properties = first(paragraph, 'pPr');
  if (!properties) opened(paragraph).children.unshift((properties = create(`${prefix}:pPr`)));
  const { children } = opened(properties);
  const at = children.findIndex(each => typeof each !== 'string' && hasLocalName(each, 'pPrChange'));
  children.splice(at < 0 ? children.length : at, 0, cloneTree(section));
}

/** Answers whether the record wants a copy at all. */
function fillFields(
  copy: LosslessNode,
  cursor: MergeCursor,
  language: string,
  { prefix, nextId }: WordEdit,
): boolean {
  const bookmarks: MergeBookmarks = new Map();
  const emptied: LosslessNode[] = [];
  for (const paragraph of walk(copy, 'p')) {
    if (walk(paragraph, 'fldChar').length === 0 && walk(paragraph, 'fldSimple').length === 0) continue;
    let [isMerged, skips] = [false, false];
    const items = flattenInline(paragraph).map((item): InlineItem => {
      const pieces = codePieces(item);
      const found = pieces && mergedText(pieces, cursor, bookmarks, language);
      if (!found) return item;
      isMerged = true;
      skips ||= found.skips === true;
      return { node: plainRun(item, found.text, prefix), wrappers: item.wrappers, text: found.text };
    });
    if (skips) return false;
    if (!isMerged) continue;
    rebuildInline(paragraph, items, nextId);
    if (items.every(({ text }) => text.trim() === '')) emptied.push(paragraph);
  }
  for (const paragraph of emptied) dropLine(copy, paragraph);
  return true;
}

function plainRun({ node, parts }: InlineItem, text: string, prefix: string): LosslessNode {
  const runs = parts ? parts.map(part => part.node) : elements(node, 'r');
  const shown = runs.find(run => first(run, 't')) ?? runs[0];
  const look = first(shown, 'rPr');
  return create(`${prefix}:r`, {}, [...(look ? [cloneTree(look)] : []), ...textNodes(prefix, text)]);
}

/** A line for which the list has nothing goes, unless its cell or the whole letter would be left without any. */
function dropLine(copy: LosslessNode, paragraph: LosslessNode): void {
  const parent = parentOf(copy, paragraph)!;
  const isLast = elements(parent, 'p').length < 2 || first(first(paragraph, 'pPr'), 'sectPr') !== undefined;
  if (!isLast) remove(parent, paragraph);
}

/** No two things of the merged document may have one id. */
class FreshIds {
  readonly #edit: WordEdit;
  readonly #lastNote: { footnote?: number; endnote?: number } = {};
  readonly #marks = /^(?:bookmark|commentRange|perm)(?:Start|End)$/;

  constructor(edit: WordEdit) {
    this.#edit = edit;
  }

  /** Of all below a node. Names, comments and permissions belong to the first copy. */
  renew(node: LosslessNode): void {
    const edit = this.#edit;
    const name = localName(node);
    const id = attributeName(node, 'id');
    if (/^(?:docPr|ins|del|moveFrom|moveTo|rPrChange|pPrChange)$/.test(name) && id)
      setAttribute(node, id, edit.nextId());
    if (id && (name === 'footnoteReference' || name === 'endnoteReference'))
      setAttribute(
        node,
        id,
        this.#copiedNote(name === 'footnoteReference' ? 'footnote' : 'endnote', attribute(node, 'id')!),
      );
    if (name === 'sdtPr') {
      const own = first(node, 'id');
      const val = own && attributeName(own, 'val');
      if (val) setAttribute(own, val, String(Math.floor(1 + Math.random() * 0x7ffffffe)));
    }
    for (const kind of ['paraId', 'textId']) {
      const own = attributeName(node, kind);
      if (own) setAttribute(node, own, edit.newParaId());
    }
    node.children = node.children.filter(
      each => typeof each === 'string' || !(this.#marks.test(localName(each)) || isCommentMark(each)),
    );
    for (const each of elements(node)) this.renew(each);
  }

  /** Each copy has notes of its own. */
  #copiedNote(kind: 'footnote' | 'endnote', id: string): string {
    const root = writeNotes(this.#edit, kind);
    const notes = elements(root, kind);
    this.#lastNote[kind] ??= Math.max(0, ...notes.map(note => Number(attribute(note, 'id')) || 0));
    const note = notes.find(each => attribute(each, 'id') === id);
    if (!note) return id;
    const fresh = String(++this.#lastNote[kind]!);
    const copy = cloneTree(note);
    setAttribute(copy, attributeName(copy, 'id')!, fresh);
    for (const paragraph of walk(copy, 'p'))
      for (const own of ['paraId', 'textId']) {
        const named = attributeName(paragraph, own);
        if (named) setAttribute(paragraph, named, this.#edit.newParaId());
      }
    root.children.push(copy);
    return fresh;
  }
}

const isCommentMark = (run: LosslessNode) =>
  hasLocalName(run, 'r') && first(run, 'commentReference') !== undefined;
