// After an edit, references and tables of contents say what they lead to now. What an edit doesn't change stays as it is, also
// where it was out of date before: nobody asked for that.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { wholeStory } from '#docx/edit/records/record-place.ts';
import { contentsEntries } from '#docx/edit/references/contents/contents-entries.ts';
import { type ContentsTable, contentsTables } from '#docx/edit/references/contents/find-contents.ts';
import type { PageOf } from '#docx/edit/references/contents/marked-entries.ts';
import { markedLines, updateContents } from '#docx/edit/references/contents/update-contents.ts';
import { bracedCode, codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import { updateFields } from '#docx/edit/references/fields/update-fields.ts';
import { flattenInline } from '#docx/edit/text/inline-items.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { tr } from '#types/tr.ts';

const references = /^\s*(?:REF|PAGEREF|NOTEREF)\b/i;

/** `pageOf` lays a document out when it is first asked. Answers what the author of the edit should know. */
export function updateReferences(
  session: WordEditorSession,
  before: Uint8Array,
  pagesOf: (session: WordEditorSession) => PageOf,
): readonly string[] {
  const isAsked = contentsTables(session.document).length > 0 || referenceTexts(session.document).size > 0;
  if (!isAsked) return [];
  const earlier = new WordEditorSession(parseDocx(before), { history: { steps: 1 } });
  updateChangedContents(session, earlier.document, pagesOf);
  return updateChangedReferences(session, earlier, pagesOf);
}

/** Tables that list something else than before. */
function updateChangedContents(
  session: WordEditorSession,
  earlier: WordEditingDocument,
  pagesOf: (session: WordEditorSession) => PageOf,
): void {
  const known = new Set(contentsTables(earlier).map(table => listed(earlier, table)));
  const count = contentsTables(session.document).length;
  // From the last one on, so that the others keep their places.
  for (let at = count - 1; at >= 0; at--) {
    const table = contentsTables(session.document)[at];
    if (!table || known.has(listed(session.document, table))) continue;
    session.run('', updateContents(pagesOf(session)), { on: caretAt(table.first, 0) });
  }
}

function listed(document: WordEditingDocument, table: ContentsTable): string {
  if (table.kind !== 'TOC') {
    // Each mark counts, also on the same page; where it stands doesn't.
    let mark = 0;
    return JSON.stringify([table.code, markedLines(document, table, () => String(++mark))]);
  }
  const entries = contentsEntries(document, table);
  return JSON.stringify([
    table.code,
    ...entries.map(({ level, label, pieces }) => [level, label, pieces.map(({ text }) => text).join('')]),
  ]);
}

function updateChangedReferences(
  session: WordEditorSession,
  earlier: WordEditorSession,
  pagesOf: (session: WordEditorSession) => PageOf,
): readonly string[] {
  const shown = referenceTexts(session.document);
  const now = updatedTexts(session, pagesOf);
  const outdated = [...now].filter(([code, text]) => text !== shown.get(code));
  if (outdated.length === 0) return [];
  const then = updatedTexts(earlier, pagesOf);
  const changed = outdated.filter(([code, text]) => text !== then.get(code));
  const gone = changed.filter(([, text]) => leadsNowhere(text)).map(([code]) => code);
  const codes = changed.map(([code]) => code).filter(code => !gone.includes(code));
  if (codes.length > 0) {
    const only = { test: (code: string) => codes.includes(code) };
    session.run('', updateFields(fieldValues(pagesOf(session)), only), { on: wholeStory(session.document) });
  }
  return gone.map(
    code =>
      `“${shown.get(code)}” (the field ${code.trim()}) refers to a text that is gone: mend or delete the reference.`,
  );
}

const leadsNowhere = (text: string): boolean =>
  text === tr('Error! Reference source not found.') || text === tr('Error! Bookmark not defined.');

/** What each reference would show if all were updated. */
function updatedTexts(
  { document }: WordEditorSession,
  pagesOf: (session: WordEditorSession) => PageOf,
): ReadonlyMap<string, string> {
  const copy = new WordEditorSession(document.model, { history: { steps: 1 } });
  const values = fieldValues(pagesOf(copy));
  copy.run('', updateFields(values, references), { on: wholeStory(copy.document) });
  return referenceTexts(copy.document);
}

const fieldValues = (pageOf: PageOf) => ({ now: new Date(), fileName: '', pages: 1, pageOf });

/** By the codes of the fields. */
function referenceTexts({ paragraphs }: WordEditingDocument): ReadonlyMap<string, string> {
  const found = new Map<string, string>();
  for (const { node } of paragraphs)
    for (const item of flattenInline(node)) {
      const pieces = codePieces(item);
      const code = pieces && bracedCode(pieces);
      if (code !== undefined && references.test(code)) found.set(code, item.text);
    }
  return found;
}
