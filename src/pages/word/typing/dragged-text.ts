// Selected text that the mouse takes elsewhere: moved, or copied with Ctrl.
import { OfficePackage } from '#core/package/office-package.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { isBefore, ordered, type WordPosition } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { deleteSelection } from '#docx/edit/typing/delete-text.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import type { StepOptions } from '#docx/editor/editor-session.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import { missingBlanks, placeFromEnd, withBlank } from '#pages/shared/surface/moved-words.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/** Pixels of the screen that a hand may tremble. */
const still = 4;

/** Begins at a press on selected text; `click` is called when the pointer is let go where it was. */
export function dragText(
  view: WordEditor,
  start: PointerEvent,
  placeAt: (point: Point) => WordPosition | undefined,
  click: () => void,
): void {
  const { surface } = view.pages;
  const mark = document.createElement('div');
  mark.className = 'caret drop-caret';
  let target: WordPosition | undefined;
  let hasMoved = false;
  drag(surface, start, {
    move(point, event) {
      hasMoved ||= Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) > still;
      if (!hasMoved) return;
      target = placeAt(point);
      const box = target && view.pages.caret(view.textPosition(target), view.nearPage);
      if (!box) return;
      surface.overlay.append(mark);
      surface.place(mark, { ...box, width: 0 });
    },
    end(cancelled, event) {
      mark.remove();
      if (cancelled) return;
      if (!hasMoved) click();
      else if (target) moveText(view, target, event?.ctrlKey === true || event?.altKey === true);
    },
  });
}

/** Each move is a step of its own, however fast they follow one another. */
let moves = 0;

/** Takes the selected text to another place, where it stays selected. Words take a blank along and find one there. */
function moveText(view: WordEditor, to: WordPosition, copies: boolean): void {
  const { document } = view.session;
  const { paragraphs } = document;
  const range = ordered(view.selection);
  const gone = copies ? range : withBlank(paragraphs, range);
  if (!isBefore(to, gone.start) && !isBefore(gone.end, to)) return;
  const name = copies ? tr('Copy Text') : tr('Move Text');
  const joins = `move ${++moves}`;
  const run = (command: WordCommand, anchor: WordPosition, focus = anchor, moves?: StepOptions['moves']) =>
    view.editOnce(name, command, { joins, on: { anchor, focus }, ...(moves && { moves }) });
  const text = pasteDocument(new OfficePackage(copiedDocument(document, view.selection)));
  const [before, after] = missingBlanks(paragraphs, range, paragraphs[to.paragraph]!.text, to.offset);
  const fromEnd = placeFromEnd(paragraphs, to);
  if (!copies && !run(deleteSelection, gone.start, gone.end, 'from')) return;
  const place = copies || isBefore(to, gone.start) ? to : fromEnd(view.session.document.paragraphs);
  if (before + after > 0) run(replaceSelection(' '.repeat(before + after)), place);
  const anchor = { ...place, offset: place.offset + before };
  if (!run(text, anchor, anchor, copies ? undefined : 'here')) return;
  const { focus } = view.selection;
  view.select({ anchor, focus });
}
