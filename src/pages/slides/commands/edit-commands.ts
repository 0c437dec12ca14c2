// Undo, the clipboard, selecting, searching.
import type { SlideTextLine } from '#drawing/model/text.ts';
import { savePicture } from '#pages/output/pictures/pages-as-pictures.ts';
import { tellSaved } from '#pages/output/tell-saved.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { EditSource, PainterSource } from '#pages/shared/commands/edit-commands.ts';
import { selectionPicture } from '#pages/slides/clipboard/selection-picture.ts';
import { selectedShapes, topLevelShapes } from '#pages/slides/shapes/selection.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { replaceText } from '#pages/slides/typing/edit-lines.ts';
import { changeAll } from '#pages/slides/typing/text-format.ts';
import { isCaret, wholeText } from '#pages/slides/typing/text-range.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';

/** Deletes what is selected; of whole cells that is their text. */
export function deleteSelected(
  view: SlidesView,
  slideIndex = view.current,
  selection = view.selection,
  name = tr('Delete'),
): void {
  const slide = view.deck.slides[slideIndex];
  const selected = selectedShapes(slide, selection);
  if (!slide || selected.length === 0) return;
  if (selection.cells) {
    const emptied = (lines: readonly SlideTextLine[]) => replaceText(lines, wholeText(lines), '').lines;
    changeAll(view, name, emptied, slide, selection);
    return;
  }
  const operations = selected.map(
    ({ id }): DeckOperation => ({
      type: 'shape.delete',
      slideIndex: slide.index,
      shapeId: String(id),
      keepsPlaceholder: true,
    }),
  );
  const gone = new Set(selected.map(({ id }) => id));
  const isGone = (id: number | undefined): boolean =>
    id !== undefined && (gone.has(id) || isGone(slide.shapes.find(shape => shape.id === id)?.parentGroupId));
  // Nobody here knows how the empty placeholder behind a chart or picture looks.
  const isForeseen = selected.every(({ isPlaceholder, textEditable }) => !isPlaceholder || textEditable);
  const foreseen = view.withSlide({ ...slide, shapes: slide.shapes.filter(shape => !isGone(shape.id)) });
  void view.edit(operations, { name, ...(isForeseen && { foreseen }), select: { shapes: [] } });
}

function selectAll(view: SlidesView): void {
  const { slide } = view;
  const open = view.typing.open;
  if (open) view.select({ ...view.selection, text: wholeText(open.lines) });
  else if (view.isInThumbnails)
    view.selectSlides(
      view.deck.slides.map(({ index }) => index),
      view.current,
    );
  else if (slide) view.select({ shapes: topLevelShapes(slide).map(({ id }) => id) });
}

async function saveSelection(view: SlidesView): Promise<void> {
  const picture = await selectionPicture(view);
  if (!picture) return;
  const { canvas, scene } = picture;
  const name = view.selected.length === 1 ? view.selected[0]!.name : undefined;
  const saving = savePicture(view.docId, name || tr('Picture'), { canvas: async () => canvas, scene });
  await tellSaved(view.host, saving);
}

function isChosen(view: SlidesView): boolean {
  if (view.isInThumbnails) return view.count > 0;
  const { open } = view.typing;
  return open ? !isCaret(open.range) : view.selected.length > 0;
}

export const editSource = (view: SlidesView): EditSource => ({
  enabled: !view.readOnly,
  canCopy: isChosen(view),
  undoName: view.editor.undoName,
  redoName: view.editor.redoName,
  repeatName: view.repeated?.name,
  undo: () => view.undo(),
  redo: () => view.redo(),
  repeat: () => view.repeated?.again(),
  copy: cut => (cut ? view.clips.cut() : view.clips.copy()),
  paste: () => view.clips.paste(),
  selectAll: () => selectAll(view),
  find: replace => view.find.open(replace),
});

export const painterSource = ({ painter, selected, readOnly }: SlidesView): PainterSource => ({
  enabled: !readOnly && (painter.isOn || selected.length === 1),
  isPainting: painter.isOn,
  togglePainter: () => painter.toggle(),
});

export const moreEditCommands = commandTable(
  (view: SlidesView) => ({ view, clips: view.clips, enabled: !view.readOnly }),
  [
    {
      id: 'edit.copyPicture',
      label: tr('Copy as Picture'),
      icon: 'ImageCopy',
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
