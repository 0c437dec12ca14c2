// What the window's frame shows of a presentation.
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import type { EditorState } from '#pages/shared/editor/editor-frame.ts';
import { formatKind } from '#pages/shared/objects/format-tab.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { effectKey } from '#pptx/animations/effect-catalog.ts';
import { tr } from '#types/tr.ts';
import { surroundingsOf } from '#viewer/stage/slide-layers.ts';
import { chosenEffects } from './animations/chosen-effects.ts';
import { selectedClips } from './clips/playback-commands.ts';
import { allCommands } from './commands/all-commands.ts';
import { hasFixedGround } from './commands/deck/theme-scope.ts';
import { type RibbonState, slideRibbon } from './commands/ribbon.ts';
import { nameInFront } from './masters/master-commands.ts';

/**
 * Reads the view once and answers a plain snapshot for the frame: commands, ribbon, status bar,
 * zoom and save state. An open slide is optional, so without one the theme comes from the deck and
 * the transition is 'none'.
 */
export function viewState(view: SlideTools, layouts: readonly Choice[]): EditorState {
  const { deck, slide, count, editor } = view;
  // With several effects chosen, the first alone decides what the ribbon shows as the animation.
  const [animation] = chosenEffects(view);
  // The kind also bears on isNew below: a table counts as new while the step to undo is still
  // called 'Insert Table', even if the selection isn't marked as new. That name has to match the
  // one its insertion was given.
  const kind = selectedKind(view);
  // The current index starts at 0, so index 2 of 5 slides reads 'Slide 3 of 5'.
  const place = { number: view.current + 1, count };
  // newObject joins the ids of a new selection, so shapes 4 and 7 give '4,7'. hasText is also true
  // when nothing is selected.
  return {
    commands: allCommands(view),
    newObject: view.selection.isNew ? view.selection.shapes.join() : undefined,
    ribbon: slideRibbon({
      theme: slide ? surroundingsOf(deck, slide).theme : deck.theme,
      hasFixedGround: slide !== undefined && hasFixedGround(deck, slide),
      layouts,
      selected: kind,
      isNew: view.selection.isNew === true || (kind === 'table' && editor.undoName === tr('Insert Table')),
      inMasters: view.showsMasters,
      transition: slide?.transition?.kind ?? 'none',
      hasClips: selectedClips(view).length > 0,
      hasDrawing: view.selected.some(({ svgImageData }) => svgImageData !== undefined),
      inEquation: view.equations.editor.isOpen && (view.equations.editor.isNew ? 'new' : 'known'),
      inDiagram: view.diagrams.host.diagram() !== undefined,
      animation: animation ? effectKey(animation.effect) : 'none',
      hasText: view.selected.length === 0 || view.selected.some(shape => shape.textContent.trim() !== ''),
    }),
    status: [
      {
        id: 'slide',
        text: view.showsMasters
          ? nameInFront(view)
          : count
            ? tr('Slide {number} of {count}', place)
            : tr('No slides'),
      },
      { id: 'notes', text: tr('Notes'), command: 'view.notes' },
      { id: 'normal', text: tr('Normal'), command: 'view.normal' },
      { id: 'sorter', text: tr('Slide Sorter'), command: 'view.sorter' },
      { id: 'show', text: tr('Slide Show'), command: 'show.current' },
    ],
    zoom: view.showsSorter ? view.sorterZoom : view.surface.zoom,
    editGeneration: editor.generation,
    unsaved: editor.isUnsaved,
    typed: view.charts.host.data?.cells?.typed,
  };
}

/**
 * A table counts only when it is selected alone. Two selected tables, like everything else, get
 * their kind from what the charts have selected.
 */
function selectedKind(view: SlideTools): RibbonState['selected'] {
  return view.selected.length === 1 && view.selected[0]!.tableData
    ? 'table'
    : formatKind(view.charts.selected());
}
