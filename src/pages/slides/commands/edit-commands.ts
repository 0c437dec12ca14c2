// Undo, the clipboard, selecting, searching.
import { savePicture } from '#pages/output/pictures/pages-as-pictures.ts';
import { tellSaved } from '#pages/output/tell-saved.ts';
import { command, redoCommand, undoCommand } from '#pages/shared/commands/command.ts';
import { selectionPicture } from '#pages/slides/clipboard/selection-picture.ts';
import { selectedShapes, topLevelShapes } from '#pages/slides/shapes/selection.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { isCaret, wholeText } from '#pages/slides/typing/text-range.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

export function deleteShapes(
  view: SlidesView,
  slideIndex = view.current,
  selection = view.selection,
  name = tr('Delete'),
): void {
  const slide = view.deck.slides[slideIndex];
  const selected = selectedShapes(slide, selection);
  if (!slide || selected.length === 0) return;
  const operations = selected.map(
    ({ id }): DeckOperation => ({ type: 'shape.delete', slideIndex: slide.index, shapeId: String(id) }),
  );
  const gone = new Set(selected.map(({ id }) => id));
  const isGone = (id: number | undefined): boolean =>
    id !== undefined && (gone.has(id) || isGone(slide.shapes.find(shape => shape.id === id)?.parentGroupId));
  const foreseen = view.withSlide({ ...slide, shapes: slide.shapes.filter(shape => !isGone(shape.id)) });
  void view.edit(name, operations, { foreseen, select: { shapes: [] } });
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

export const editCommands: CommandArea = view => {
  const { undoName, redoName } = view.editor;
  const { readOnly, clips, repeated } = view;
  const open = view.typing.open;
  const isChosen = view.isInThumbnails
    ? view.count > 0
    : open
      ? !isCaret(open.range)
      : view.selected.length > 0;
  return [
    undoCommand(undoName, () => view.undo()),
    redoCommand(redoName, () => view.redo()),
    command(
      'edit.repeat',
      repeated ? tr('Repeat {step}', { step: repeated.name }) : tr('Repeat'),
      () => view.repeated?.again(),
      // A fast key comes before the frame has heard of the edit that it repeats.
      { shortcut: 'F4 Mod+Y', enabled: redoName === undefined && !readOnly },
    ),
    command('edit.cut', tr('Cut'), () => clips.cut(), {
      shortcut: 'Mod+X',
      icon: 'Cut',
      enabled: isChosen && !readOnly,
    }),
    command('edit.copy', tr('Copy'), () => clips.copy(), {
      shortcut: 'Mod+C',
      icon: 'Copy',
      enabled: isChosen,
    }),
    command('edit.copyPicture', tr('Copy as Picture'), () => clips.copyPicture(), {
      icon: 'ImageCopy',
      enabled: view.slide !== undefined,
    }),
    command('shape.savePicture', tr('Save as Picture…'), () => saveSelection(view), {
      icon: 'ImageArrowForward',
      enabled: view.selected.length > 0,
    }),
    command('edit.paste', tr('Paste'), () => clips.paste(), {
      shortcut: 'Mod+V',
      icon: 'ClipboardPaste',
      enabled: !readOnly,
    }),
    command('edit.pasteDesign', tr('Paste and Keep Source Formatting'), () => clips.pasteWithDesign(), {
      icon: 'ClipboardBrush',
      enabled: !readOnly && !view.showsMasters,
    }),
    command('edit.pasteText', tr('Paste Text Only'), () => clips.paste(undefined, true), {
      shortcut: 'Mod+Shift+V',
      icon: 'ClipboardTextLtr',
      enabled: !readOnly,
    }),
    command(
      'edit.duplicate',
      tr('Duplicate'),
      () => (view.selected.length > 0 ? clips.duplicate() : view.run('slide.duplicate')),
      { shortcut: 'Mod+D', icon: 'Copy', enabled: !readOnly && view.slide !== undefined },
    ),
    command('format.paint', tr('Format Painter'), () => view.painter.toggle(), {
      icon: 'PaintBrush',
      shortcut: 'Mod+Shift+C',
      checked: view.painter.isOn,
      enabled: !readOnly && (view.painter.isOn || view.selected.length === 1),
    }),
    command('edit.selectAll', tr('Select All'), () => selectAll(view), {
      shortcut: 'Mod+A',
      icon: 'SelectAllOn',
      enabled: view.slide !== undefined,
    }),
    command('edit.find', tr('Find'), () => view.find.open(false), { shortcut: 'Mod+F', icon: 'Search' }),
    command('edit.replace', tr('Replace'), () => view.find.open(true), {
      shortcut: 'Mod+H',
      icon: 'TextGrammarArrowRight',
      enabled: !readOnly,
    }),
  ];
};
