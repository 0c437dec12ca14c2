// Undo, the clipboard, selecting, searching.
import { savePicture } from '#pages/output/pictures/pages-as-pictures.ts';
import { tellSaved } from '#pages/output/tell-saved.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { EditSource, PainterSource } from '#pages/shared/commands/edit-commands.ts';
import { selectionPicture } from '#pages/slides/clipboard/selection-picture.ts';
import { topLevelShapes } from '#pages/slides/shapes/selection.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { isCaret, wholeText } from '#pages/slides/typing/text-range.ts';
import { tr } from '#types/tr.ts';

/**
 * What is selected depends on where the user is, and the order matters: an open text comes before
 * the thumbnails, and these before the objects on the slide.
 */
function selectAll(view: SlideTools): void {
  const { slide } = view;
  const open = view.typing.open;
  // The rest of the selection is kept, so the object whose text is open stays selected while the
  // range grows to the whole text.
  if (open) view.select({ ...view.selection, text: wholeText(open.lines) });
  else if (view.isInThumbnails)
    view.selectSlides(
      view.deck.slides.map(({ index }) => index),
      view.current,
    );
  else if (slide) view.select({ shapes: topLevelShapes(slide).map(({ id }) => id) });
}

/**
 * Draws the selection first and saves it afterwards. If there is no picture to be had, it ends
 * without a message.
 */
async function saveSelection(view: SlideTools): Promise<void> {
  const picture = await selectionPicture(view);
  if (!picture) return;
  const { canvas, scene } = picture;
  // Only a single object lends its name to the file. `||` lets an empty name fall back to the
  // general one as well, which `??` would not.
  const name = view.selected.length === 1 ? view.selected[0]!.name : undefined;
  // The canvas is drawn already and is merely wrapped in a function, as `savePicture` asks for
  // one. The promise isn't awaited here but handed to `tellSaved` while the saving may still be
  // going on.
  const saving = savePicture(view.docId, name || tr('Picture'), { canvas: async () => canvas, scene });
  await tellSaved(view.host, saving);
}

/**
 * Asks in another order than `selectAll`: the thumbnails come first here. In an open text a mere
 * caret is nothing to copy, even though its object is selected.
 */
function isChosen(view: SlideTools): boolean {
  if (view.isInThumbnails) return view.count > 0;
  const { open } = view.typing;
  return open ? !isCaret(open.range) : view.selected.length > 0;
}

/**
 * Flags and names are as they were when this was called, so it has to be called again after a
 * change. The actions look at the view only when they run.
 */
export const editSource = (view: SlideTools): EditSource => ({
  enabled: !view.readOnly,
  canCopy: isChosen(view),
  undoName: view.editor.undoName,
  redoName: view.editor.redoName,
  repeatName: view.repeated?.name,
  undo: () => view.undo(),
  redo: () => view.redo(),
  // Does nothing while there is no step to repeat.
  repeat: () => view.repeated?.again(),
  copy: cut => (cut ? view.clips.cut() : view.clips.copy()),
  paste: () => view.clips.paste(),
  selectAll: () => selectAll(view),
  find: replace => view.find.open(replace),
  findNext: () => view.find.next(),
});

/**
 * A look can be taken from exactly one object. While the painter is on, the command stays enabled
 * whatever is selected, so that it can be switched off again.
 */
export const painterSource = ({ painter, selected, readOnly }: SlideTools): PainterSource => ({
  enabled: !readOnly && (painter.isOn || selected.length === 1),
  isPainting: painter.isOn,
  togglePainter: () => painter.toggle(),
});

export const moreEditCommands = commandTable(
  (view: SlideTools) => ({ view, clips: view.clips, enabled: !view.readOnly }),
  [
    {
      id: 'edit.copyPicture',
      label: tr('Copy as Picture'),
      icon: 'ImageCopy',
      // Leaves `enabled` out, as copying a picture changes nothing and is possible in a read-only
      // deck. The same holds for saving one below.
      now: ({ view }) => ({ enabled: view.slide !== undefined }),
      run: ({ clips }) => clips.copyPicture(),
    },
    {
      id: 'shape.savePicture',
      label: tr('Save as Picture…'),
      icon: 'ImageArrowForward',
      now: ({ view }) => ({ enabled: view.selected.length > 0 }),
      run: ({ view }) => saveSelection(view),
    },
    {
      id: 'edit.pasteDesign',
      label: tr('Paste and Keep Source Formatting'),
      icon: 'ClipboardBrush',
      now: ({ enabled, view }) => ({ enabled: enabled && !view.showsMasters }),
      run: ({ clips }) => clips.pasteWithDesign(),
    },
    {
      id: 'edit.pasteText',
      label: tr('Paste Text Only'),
      icon: 'ClipboardTextLtr',
      shortcut: 'Mod+Shift+V',
      // Who took a look with the key beside this one gives it to what is selected now.
      run: ({ view, clips }) => (view.painter.applyHeld() ? undefined : clips.paste(undefined, true)),
    },
  ],
);
