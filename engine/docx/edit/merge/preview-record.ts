// Shows a record of the list in the fields of the text, or their names again.
import { attribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, textContent, walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import type { StoryName } from '#docx/edit/document/story-name.ts';
import { unproofed } from '#docx/edit/merge/letters/fill-fields.ts';
import { hasMergeFields } from '#docx/edit/merge/letters/merged-headers.ts';
import {
  inOwnLanguage,
  inParagraph,
  isMergeField,
  type MergedRecord,
  mergedText,
  writingOf,
} from '#docx/edit/merge/letters/merged-text.ts';
import {
  mergedPicture,
  roomForPicture,
  showsMergedPicture,
} from '#docx/edit/merge/letters/named-pictures.ts';
import { sumsOfRecord } from '#docx/edit/merge/letters/table-sums.ts';
import { pictureRun } from '#docx/edit/objects/pictures/new-picture.ts';
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import { withResult } from '#docx/edit/references/fields/write-result.ts';
import { endsHere } from '#docx/edit/references/links/link-fields.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { followItems } from '#docx/edit/text/follow-items.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { NewPicture } from '#docx/model/new-content.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { fieldParts } from '#docx/read/fields/field-code.ts';
import { tr } from '#types/tr.ts';
import { NEXT_RECORD } from './labels.ts';
import type { MergeCursor } from './recipients.ts';

/** What stands for a field while no record is shown. */
export function placeholderOf(code: string): string | undefined {
  // Only the first argument counts: `MERGEFIELD City \* Upper` gives «City», and a MERGEFIELD
  // without a name gives «».
  const { name, args } = fieldParts(code);
  if (name === 'MERGEFIELD') return `«${args[0] ?? ''}»`;
  if (name === 'ADDRESSBLOCK') return `«${tr('AddressBlock')}»`;
  if (name === 'GREETINGLINE') return `«${tr('GreetingLine')}»`;
  if (name === 'NEXT') return NEXT_RECORD;
  // A name outside the table gives undefined, which the caller takes as "leave this field as it
  // is".
  const rule = rulesWithoutText[name];
  return rule && `«${rule}»`;
}

/** Otherwise nobody would see that they are there. */
const rulesWithoutText: Readonly<Record<string, string>> = {
  MERGEREC: tr('Merge Record #'),
  MERGESEQ: tr('Merge Sequence #'),
  NEXTIF: tr('Next Record If'),
  SKIPIF: tr('Skip Record If'),
};

/** Without a cursor, fields show their names. `pictureOf` knows the pictures of files that the list names. */
export const previewRecord =
  (cursor: MergeCursor | undefined, pictureOf: PictureOf = () => undefined): WordCommand =>
  edit => {
    const { document, prefix } = edit;
    // One bookmark map serves the whole run, so what a field sets in an early paragraph can be
    // read by a later one. It starts empty each time, so nothing carries over from the record
    // shown before.
    const record = cursor && { cursor, bookmarks: new Map<string, string>(), ...writingOf(document.model) };
    const shown = (item: InlineItem, node: LosslessNode): string | NewPicture | undefined => {
      // What a field shows over several paragraphs stays until the letters are written.
      const pieces = endsHere(item) ? codePieces(item) : undefined;
      // Undefined means the item keeps what it shows; an empty string is a real result and empties
      // it.
      if (!pieces) return undefined;
      const [code] = pieces;
      // Others may refer to what a field has set for the record.
      const isShown = isMergeField(pieces) || !/^\s*(?:=|IF\b)/i.test(String(code));
      const own = record && inOwnLanguage(inParagraph(record, node, document.model), item);
      // This comes before the test for a record, so a picture field shows nothing when there is no
      // record, no file name, or no picture known to `pictureOf`.
      if (showsMergedPicture(pieces)) {
        const file = own && mergedPicture(pieces, own);
        return (file && pictureOf(file)) || '';
      }
      // A formula or IF that `isMergeField` turns down keeps its present result, and `mergedText`
      // is not even called for it.
      if (own) return isShown ? mergedText(pieces, own)?.text : undefined;
      // A code that begins with a nested field has no name to read yet, so it gets no placeholder.
      return typeof code === 'string' ? placeholderOf(code) : undefined;
    };
    // Counts through the whole document, not per paragraph, so that no two pictures of a run get
    // the same `at`.
    let pictures = 0;
    // Document order matters here, because the fields share the bookmarks in `record`.
    for (const [paragraph, { node }] of document.paragraphs.entries()) {
      const results = flattenInline(node).map(item => {
        const result = shown(item, node);
        // A field that already shows «City» and should show «City» counts as unchanged.
        return result === item.text ? undefined : result;
      });
      // Leaves before `edit.paragraph` is called, so paragraphs without a changed field stay out
      // of the edit.
      if (results.every(result => result === undefined)) continue;
      const own = edit.paragraph(paragraph);
      // Results are matched by index, so this list must line up item for item with the one
      // flattened from `node` above.
      const items = flattenInline(own).map((item, at) => {
        const result = results[at];
        if (result === undefined) return item;
        if (typeof result === 'string') return shownAs(item, result, prefix);
        const run = pictureRun(edit, result, { ...roomForPicture(document, paragraph), at: pictures++ });
        return withResult(item, OBJECT_CHARACTER, prefix, run);
      });
      rebuildInline(own, items, edit.nextId);
    }
    if (record) addUpTables(edit, record);
    const { anchor, focus } = edit.selection;
    // New results can be longer or shorter than the old ones, so both ends of the selection are
    // carried over to the new items.
    return { anchor: followItems(edit, anchor), focus: followItems(edit, focus) };
  };

type PictureOf = (file: string) => NewPicture | undefined;

/** Totals of what the list says in a table's cells follow it here, as they do in the letters. */
function addUpTables(edit: WordEdit, record: MergedRecord): void {
  const { document } = edit;
  // All paragraphs in the cells of one table lead to the same block, which must be added up only
  // once.
  const seen = new Set<LosslessNode>();
  for (const paragraph of document.paragraphs.keys()) {
    const block = document.blockOf(paragraph);
    if (seen.has(block)) continue;
    seen.add(block);
    if (walkShared(block, 'tc').length === 0 || !hasFormula(block) || !hasMergeFields(block)) continue;
    const path = document.pathOf(paragraph);
    // Cuts the path just after the block: if the block is second in a path of five nodes, the
    // first two are kept, and the table as a whole becomes the edit's own.
    const own = edit.own(path.slice(0, path.indexOf(block) + 1));
    sumsOfRecord(create('blocks', {}, [own]), edit)(record);
  }
}

/**
 * A field code is stored either as text in `instrText` or in the `instr` attribute of `fldSimple`,
 * so both are searched. ` =SUM(ABOVE)` matches, spaces in front included.
 */
const hasFormula = (block: LosslessNode): boolean =>
  walkShared(block, 'instrText').some(code => /^\s*=/.test(textContent(code))) ||
  walkShared(block, 'fldSimple').some(field => /^\s*=/.test(attribute(field, 'instr') ?? ''));

function shownAs(item: InlineItem, text: string, prefix: string): InlineItem {
  const shown = withResult(item, text, prefix);
  // A result may be spread over several parts, each with its own run; otherwise the runs are
  // looked up inside the single node.
  const runs = shown.parts ? shown.parts.map(part => part.node) : elements(shown.node, 'r');
  // Runs without text, such as those that only hold field marks, are left alone.
  for (const run of runs) if (first(run, 't')) unproofed(run, prefix);
  return shown;
}

/** The stories with fields of a merge, in the order of `storiesOf`. */
export function mergedStories(model: WordDocumentModel): readonly StoryName[] {
  const isMerged = new Map<string, boolean>();
  return storiesOf(model).filter(({ part }) => {
    // Several stories can lie in one part, so the answer is kept per part. `has` is tested rather
    // than the value, since false is an answer too.
    if (!isMerged.has(part)) isMerged.set(part, hasMergeFields(first(storedTree(model.package, part))!));
    return isMerged.get(part);
  });
}
