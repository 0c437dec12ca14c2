// Runs one command on a document and reads what it changed.
import type { LosslessNode } from '#core/lossless/node.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import {
  type NodePosition,
  type NodeSelection,
  ordered,
  samePosition,
  type WordPosition,
  type WordSelection,
} from '#docx/edit/document/positions.ts';
import { listPerson } from '#docx/edit/parts/people.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { updateDocxText } from '#docx/read/again/update-model.ts';
import { keepHeaders } from './keep-headers.ts';
import { keepRanges } from './keep-ranges.ts';
import { mirrorTextBox } from './mirror-text-box.ts';
import { WordEdit } from './word-edit.ts';

/**
 * Writes into the edit, and answers what is selected afterwards; without an answer the selection stays. A command
 * that throws changes nothing.
 */
export type WordCommand = (edit: WordEdit) => NodeSelection | undefined;

export interface EditedDocument {
  /** The same document when the command wrote nothing. */
  readonly document: WordEditingDocument;
  readonly selection: WordSelection;
  /** Blocks that stand elsewhere now. */
  readonly moved?: readonly LosslessNode[];
}

export function runCommand(
  document: WordEditingDocument,
  selection: WordSelection,
  command: WordCommand,
  track?: TrackingStamp,
  author?: string,
  reading?: { readonly labelsLater: boolean },
): EditedDocument {
  const edit = new WordEdit(document, selection, track, author);
  const answer = command(edit);
  let [left, stayed]: (NodeSelection | undefined)[] = [answer, undefined];
  if (edit.wroteStory) {
    mirrorTextBox(edit);
    keepHeaders(edit);
    const written = keepRanges(edit);
    left = answer && inWritten(answer, written);
    if (!answer && document.paragraphCount > 0) stayed = inWritten(selectedNodes(edit), written);
  }
  if (edit.wroteStory && track) listPerson(edit, track.author);
  const written = edit.finish();
  const edited = written
    ? new WordEditingDocument(updateDocxText(document.model, written, reading), document.story, document)
    : document;
  return {
    document: edited,
    selection: left
      ? placed(edited, left, selection)
      : within(edited, stayed ? followed(edited, stayed, selection) : selection),
    ...(edit.moved.length > 0 && { moved: edit.moved }),
  };
}

/** The selection by the paragraphs that it was in, as the edit has them now. */
function selectedNodes({ document, selection, current }: WordEdit): NodeSelection {
  const { anchor, focus } = within(document, selection);
  const at = ({ paragraph, offset }: WordPosition): NodePosition => ({
    paragraph: current(document.paragraph(paragraph)!.node),
    offset,
  });
  return { anchor: at(anchor), focus: at(focus) };
}

/** Paragraphs may have come or gone above the selection: it goes with its text, unless that is gone. */
function followed(
  document: WordEditingDocument,
  stayed: NodeSelection,
  before: WordSelection,
): WordSelection {
  const { anchor, focus = anchor } = stayed;
  const isThere = (node: LosslessNode, index: number) => document.paragraph(index)?.node === node;
  if (isThere(anchor.paragraph, before.anchor.paragraph) && isThere(focus.paragraph, before.focus.paragraph))
    return before;
  const indexes = indexesOf(document, stayed, within(document, before).focus.paragraph);
  const [first, last] = [indexes.get(anchor.paragraph), indexes.get(focus.paragraph)];
  if (first === undefined || last === undefined) return before;
  return {
    ...before,
    anchor: { ...before.anchor, paragraph: first },
    focus: { ...before.focus, paragraph: last },
  };
}

/** The same place, where the paragraphs were written once more. */
function inWritten(
  { anchor, focus }: NodeSelection,
  written: ReadonlyMap<LosslessNode, LosslessNode>,
): NodeSelection {
  const now = ({ paragraph, offset }: NodePosition) => ({
    paragraph: written.get(paragraph) ?? paragraph,
    offset,
  });
  return { anchor: now(anchor), ...(focus && { focus: now(focus) }) };
}

function placed(document: WordEditingDocument, left: NodeSelection, near: WordSelection): WordSelection {
  const indexes = indexesOf(document, left, within(document, near).focus.paragraph);
  const place = ({ paragraph, offset }: NodePosition): WordPosition => ({
    paragraph: indexes.get(paragraph) ?? 0,
    offset,
  });
  const anchor = place(left.anchor);
  return within(document, { anchor, focus: left.focus ? place(left.focus) : anchor });
}

/** Selected paragraphs are found near the earlier selection first. */
function indexesOf(
  document: WordEditingDocument,
  { anchor, focus = anchor }: NodeSelection,
  near: number,
): ReadonlyMap<LosslessNode, number> {
  const found = new Map<LosslessNode, number>();
  const sought = new Set([anchor.paragraph, focus.paragraph]);
  for (let distance = 0; distance < document.paragraphCount && found.size < sought.size; distance++) {
    for (const index of [near + distance, near - distance]) {
      const node = document.paragraph(index)?.node;
      if (node && sought.has(node)) found.set(node, index);
    }
  }
  return found;
}

/** The selection, brought inside what is left of the document; who had selected all has all selected. */
export function within(document: WordEditingDocument, selection: WordSelection): WordSelection {
  const { anchor, focus, whole } = selection;
  const clamped = ({ paragraph, offset }: WordPosition): WordPosition => {
    const index = Math.min(paragraph, document.paragraphCount - 1);
    return { paragraph: index, offset: Math.min(offset, document.paragraph(index)?.text.length ?? 0) };
  };
  const left = { anchor: clamped(anchor), focus: clamped(focus) };
  const last = document.paragraphCount - 1;
  const isWhole =
    whole && samePosition(ordered(left).end, clamped({ paragraph: last, offset: Number.POSITIVE_INFINITY }));
  return isWhole ? { ...left, whole } : left;
}
