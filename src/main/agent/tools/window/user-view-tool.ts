// Tells the agent where the person is, so that "this slide" needs no question.

import { realpath } from 'node:fs/promises';
import { relative, sep } from 'node:path';
import { liesInside } from '#main/agent/guard/project-paths.ts';
import { ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import type { SeenDocument, UserView } from '#shared/agent/user-view.ts';
import type { DocumentPlace } from '#shared/documents/document-place.ts';

const description =
  'Where the user is in the app right now: the documents they can see in this project and their place in each — PowerPoint: the slide on screen and the selected shapes; Word: the page, the caret\'s paragraph and the selected text; Excel: the sheet, active cell and selected range. Call it before asking when the user refers to what they are looking at without naming it ("this slide", "the title here", "the selected cells", "this paragraph"). Cheap: a few lines.';

export const userViewTool = (root: string, ask: (root: string) => Promise<UserView | null>): ToolDefinition =>
  tool(
    'user_view',
    description,
    {},
    async () => {
      // Resolves symbolic links, because paths of documents are compared with this folder. If that
      // fails, the path is used as given.
      const folder = await realpath(root).catch(() => root);
      return ok(describeUserView(await ask(folder), folder));
    },
    { annotations: { readOnlyHint: true } },
  ) as unknown as ToolDefinition;

/**
 * A kind that isn't listed is shown by its own name.
 */
const applications: Readonly<Record<string, string>> = { docx: 'Word', xlsx: 'Excel', pptx: 'PowerPoint' };

/**
 * Gives one heading and then a line for each document. The texts depend on whether the project is
 * in view, and places are told only for documents in the project or not saved yet.
 */
export function describeUserView(view: UserView | null, root: string): string {
  if (!view) return 'The app window is closed or busy: the user is not looking at a document.';
  const head = view.projectShown ? 'The user is looking at this project.' : whereElse(view, root);
  if (view.documents.length === 0) return `${head} No document is open in a pane.`;
  // Sorts a copy, as sorting would otherwise reorder the caller's array. The sort is stable: the
  // focused document moves to the top and the rest keep their order.
  const lines = [...view.documents]
    .sort((one, other) => Number(other.focused) - Number(one.focused))
    .map(document => seenLine(document, root));
  const title = 'Documents shown (slideIndex and [paragraph] numbers match read_office_file):';
  return [`${head} ${title}`, ...lines].join('\n');
}

/**
 * Used only when the project isn't shown. A focused document explains where the person is instead,
 * and what would have to happen before the agent can work on it.
 */
function whereElse({ documents }: UserView, root: string): string {
  const front = documents.find(({ focused }) => focused);
  // Without a focused document this compares undefined with null, which is false, so the general
  // text at the end is used.
  if (front?.filePath === null)
    return `The user is looking at ${front.name}, a new document without a file: it can be read and changed once they save it in this project.`;
  if (front && !liesInside(root, front.filePath))
    return `The user is looking at ${front.filePath}, which lies outside of this project: it can be read and changed once they attach it, or put it into the project.`;
  return "The user is elsewhere in the app right now (another project or page); this project's last view:";
}

function seenLine(document: SeenDocument, root: string): string {
  const { kind, focused, dirty, filePath, position } = document;
  // What the person has marked in other folders isn't the agent's to read.
  const at = filePath === null || liesInside(root, filePath) ? position : undefined;
  // `false` entries are dropped, so a document that is neither focused nor changed shows just its
  // application.
  const flags = [applications[kind] ?? kind, focused && 'focused', dirty && 'unsaved edits'].filter(Boolean);
  return `- ${placeOf(document, root)} (${flags.join(', ')})${at ? `: ${placeText(at)}` : ''}`;
}

/**
 * Inside the project the path is relative and has forward slashes on every platform:
 * /project/sub/b.xlsx becomes sub/b.xlsx. Outside, the full path stays.
 */
function placeOf({ name, filePath }: SeenDocument, root: string): string {
  if (filePath === null) return `${name} (untitled, not saved yet)`;
  return liesInside(root, filePath) ? relative(root, filePath).split(sep).join('/') : filePath;
}

/**
 * For the text of a shape, of which many may be selected; a selection in Word may be quoted up to
 * 300 characters.
 */
const longestQuote = 60;

/**
 * Folding white space keeps a quote on the document's single line: "two", a line break and "words"
 * become "two words". JSON escapes quotation marks within it. The limit is applied before the
 * ellipsis and the escaping, so the result can be somewhat longer.
 */
function quote(text: string, most = 300): string {
  const line = text.replace(/\s+/g, ' ').trim();
  return JSON.stringify(line.length > most ? `${line.slice(0, most)}…` : line);
}

/** One document's place in one line. */
function placeText(at: DocumentPlace): string {
  const pieces: string[] = [];
  if (at.kind === 'pptx') {
    const { slideIndex, slideCount, selectedSlideIndexes: slides, selectedShapes, editingShapeId } = at;
    // The index counts from 0, the number that people see from 1: index 2 is slide 3. Both are
    // given, since the person speaks of one and the tools take the other.
    pieces.push(`slide ${slideIndex + 1} of ${slideCount} (slideIndex ${slideIndex})`);
    // A single selected slide isn't worth a piece of its own.
    if (slides.length > 1) pieces.push(`slides selected (slideIndex): ${slides.join(', ')}`);
    const shapes = selectedShapes.map(
      ({ id, name, text }) => `shape ${id} "${name}"${text ? ` ${quote(text, longestQuote)}` : ''}`,
    );
    if (shapes.length > 0) pieces.push(`selected: ${shapes.join(', ')}`);
    if (editingShapeId !== undefined) pieces.push(`typing in shape ${editingShapeId}`);
  } else if (at.kind === 'docx') {
    const { page, pageCount, paragraph, selection, selectedText } = at;
    const { first, last } = selection;
    pieces.push(`page ${page} of ${pageCount}`);
    // Equal ends mean that the selection stays within one paragraph; first 3 and last 5 give
    // [3]–[5].
    pieces.push(first === last ? `caret in paragraph [${paragraph}]` : `paragraphs [${first}]–[${last}]`);
    if (selectedText.trim()) pieces.push(`selected text ${quote(selectedText)}`);
  } else {
    const { sheet, activeCell, selection, selectedObjects, visible } = at;
    pieces.push(`sheet "${sheet}"`, `active cell ${activeCell}`);
    // Left out when the selection is just the active cell: B2 alone adds nothing, while B2:C3
    // does.
    if (selection.some(area => area !== activeCell)) pieces.push(`selected ${selection.join(', ')}`);
    if (selectedObjects.length > 0) pieces.push(`selected objects: ${selectedObjects.join(', ')}`);
    pieces.push(`showing ${visible}`);
  }
  return pieces.join('; ');
}
