// Pasted text: it joins the one that somebody writes, fills an empty placeholder, or gets a box of its own.
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { ClipboardContent } from '#pages/shared/clipboard/clipboard.ts';
import { slotFor } from '#pages/slides/shapes/insert-content.ts';
import { insertShape } from '#pages/slides/shapes/insert-shape.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { replaceLines } from '#pages/slides/typing/edit-lines.ts';
import type { OpenText } from '#pages/slides/typing/text-typing.ts';
import { levelsOf } from '#pptx/edit/text/paragraphs/other-level.ts';
import { tr } from '#types/tr.ts';
import { fillSelectedCells } from './fill-cells.ts';
import { linesOfHtml } from './html-text.ts';
import { joinedToList, pastedLines } from './pasted-lines.ts';
import { linesOfText } from './pasted-table.ts';
import { type CopiedLine, lineToPaste } from './stated-look.ts';

/** Text in the look that it brings along, as far as it has one. */
export async function pasteFormattedText(
  view: SlideRooms,
  { own = {}, html, text }: ClipboardContent,
  keepsLooks: boolean,
): Promise<void> {
  // `readLines` gives undefined for unusable bytes, and only then is the HTML read, and the plain
  // text after that.
  const copied = readLines(own['slide-text'])?.map(line => lineToPaste(line, keepsLooks));
  const foreign = html && !copied ? linesOfHtml(html, keepsLooks) : [];
  const lines = copied ?? foreign;
  // Selected cells come first; once they took the lines, nothing may be written a second time.
  if (lines.length > 0 && fillSelectedCells(view, lines)) return;
  if (copied) await pasteLines(view, () => copied);
  else if (foreign.length > 0) await pasteLines(view, into => joinedToList(into, foreign));
  else if (text) await pasteText(view, text);
}

export async function pasteText(view: SlideRooms, text: string): Promise<void> {
  // `linesOfText` splits at '\n' alone, so 'a\r\nb\rc' must become 'a\nb\nc' to give three lines.
  const written = text.replace(/\r\n?/g, '\n');
  if (fillSelectedCells(view, linesOfText(written))) return;
  if (!view.typing.open) await openBox(view);
  view.typing.insert(written, tr('Paste'), undefined);
}

async function pasteLines(
  view: SlideRooms,
  linesFor: (open: OpenText) => readonly SlideTextLine[],
): Promise<void> {
  if (!view.typing.open) await openBox(view);
  // Read only now, since `openBox` may just have opened the text; where none is open even so,
  // nothing is pasted.
  const { open } = view.typing;
  if (!open) return;
  // `linesFor` needs the open text because `joinedToList` looks at the paragraph where the range
  // starts. `pastedLines` then fills in what the lines leave unsaid.
  const inserted = pastedLines(open, linesFor(open));
  const levels = levelsOf(open.shape, open.lines);
  view.typing.write(tr('Paste'), open, replaceLines(open.lines, open.range, inserted, levels));
}

/** An empty placeholder for text, or else a new box. */
async function openBox(view: SlideRooms): Promise<void> {
  const slot = slotFor(view, ['OBJECT', 'BODY']);
  if (slot) return view.openText({ shape: slot });
  const { width, height } = view.deck.dimensions;
  // Centered across: on a slide 960 wide it starts at 240 and is 480 wide. The height is only a
  // start, as the box is set to fit its text.
  const box = { left: width * 0.25, top: height * 0.4, width: width * 0.5, height: 30 };
  const shape = { shapeType: 'TEXT_BOX', autoSize: 'SHAPE_TO_FIT_TEXT', ...box } as const;
  await insertShape(view, tr('Paste'), shape, { opensText: true });
  view.editor.keepStepOpen();
}

/** Nothing when another program wrote something else there. */
function readLines(bytes: Uint8Array | undefined): readonly CopiedLine[] | undefined {
  // Missing bytes end as undefined without an error, while broken JSON or a null entry throws and
  // is caught. An empty list passes the check, so it counts as a copy and keeps the HTML from
  // being read.
  try {
    const lines = bytes && JSON.parse(new TextDecoder().decode(bytes));
    return Array.isArray(lines) && lines.every(({ runs }) => Array.isArray(runs)) ? lines : undefined;
  } catch {
    return undefined;
  }
}
