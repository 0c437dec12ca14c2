// The list of what moves on the slide in front, in the order in which it plays.
import { type DragEvent, type MouseEvent, useEffect, useState } from 'react';
import { PaneTools } from '#pages/shared/editor/pane-tools.tsx';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import { useStore } from '#pages/shared/store.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { effectName } from '#pptx/animations/effect-catalog.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import { tr } from '#types/tr.ts';
import { chartPartName } from './chart-build-commands.ts';
import { canChangeAnimations, chooseEffects, chosenEffects, effectsOf } from './chosen-effects.ts';
import { clickNumbers } from './effect-numbers.ts';
import { effectPicture } from './effect-pictures.ts';
import { canDrop, dropEffect } from './move-effects.ts';
import { shapeLabel } from './shape-label.ts';

const tools = [
  'transition.preview',
  'animation.options',
  'animation.earlier',
  'animation.later',
  'animation.remove',
];

const menu = [
  'animation.options',
  'animation.trigger',
  '',
  'animation.earlier',
  'animation.later',
  '',
  'animation.remove',
];

const dragType = 'application/x-slide-effect';

export const animationPane = (view: SlideRooms): SidePane => ({
  id: 'animations',
  title: tr('Animation Pane'),
  icon: 'StarEmphasis',
  side: 'right',
  body: () => <AnimationPane view={view} />,
});

/**
 * Lists the effects and turns clicks, keys and drags into choices, commands and moves. Rows are
 * known by their place in the slide's animations, and so are the choice, the dragged effect and
 * the gap.
 */
function AnimationPane({ view }: { readonly view: SlideRooms }) {
  const { commands } = useStore(view);
  // Shapes show the numbers of their effects while the list is open.
  useEffect(() => {
    // Once when the list opens and once more when it closes, so that the numbers come and go with
    // it.
    view.front.repaint();
    return () => view.front.repaint();
  }, [view]);
  const effects = effectsOf(view);
  // Counted over all animations of the slide, so it is read by place and not by the index of a
  // row.
  const numbers = clickNumbers(view.slide?.animations ?? []);
  // Undefined while no row of this list is being dragged.
  const [dragged, setDragged] = useState<number>();
  /** Where the dragged effect would go now: in front of this place. */
  const [gap, setGap] = useState<number>();
  // Where a Shift span begins. Shift clicks leave it alone, so a second one spans from the same
  // row again.
  const [last, setLast] = useState<number>();
  const canDrag = !view.showsMasters && canChangeAnimations(view);
  // The upper half of a row means the gap in front of it, the lower half the one behind. Over
  // place 3, with its top at 100 and a height of 30, 110 gives 3 and 118 gives 4.
  const dragOver = (event: DragEvent, place: number) => {
    // Something dragged in from elsewhere is no effect and gets no gap.
    if (dragged === undefined) return;
    const { top, height } = event.currentTarget.getBoundingClientRect();
    const before = event.clientY < top + height / 2 ? place : place + 1;
    const isAllowed = canDrop(view, dragged, before);
    // The browser lets nothing be dropped on an element unless this event's default is prevented,
    // so a gap that isn't allowed refuses the drop.
    if (isAllowed) event.preventDefault();
    setGap(isAllowed ? before : undefined);
  };
  // Runs after a drop and also when the drag ends without one, so no mark stays behind.
  const endDrag = () => {
    setDragged(undefined);
    setGap(undefined);
  };
  const drop = (event: DragEvent) => {
    event.preventDefault();
    if (dragged !== undefined && gap !== undefined) void dropEffect(view, dragged, gap);
    endDrag();
  };
  const chosen = new Set(chosenEffects(view).map(({ place }) => place));
  /** Shift takes all from the last one on, Ctrl one more or one less. */
  const choose = (event: MouseEvent, place: number) => {
    const others = [...chosen].filter(each => each !== place);
    // Counts upwards whichever end was clicked first: from 5 to place 2 gives 2, 3, 4 and 5.
    const span = (from: number) =>
      Array.from({ length: Math.abs(place - from) + 1 }, (_, index) => Math.min(from, place) + index);
    if (event.shiftKey && last !== undefined) chooseEffects(view, span(last));
    else {
      // The Meta key does on a Mac what Ctrl does elsewhere.
      const isMore = event.ctrlKey || event.metaKey;
      setLast(place);
      // With Ctrl, a chosen row drops out and another joins; clicking the one row that was chosen
      // leaves none. A plain click chooses just this row.
      chooseEffects(
        view,
        isMore && chosen.size > 0 ? [...others, ...(chosen.has(place) ? [] : [place])] : [place],
      );
    }
  };
  const showMenu = (event: MouseEvent<HTMLElement>, place: number) => {
    event.preventDefault();
    // The commands of the menu work on what is chosen. A row outside the choice therefore becomes
    // the choice first, while a row inside it keeps the others.
    if (!chosen.has(place)) chooseEffects(view, [place]);
    const at = { x: event.clientX, y: event.clientY };
    const pane = event.currentTarget.closest<HTMLElement>('.object-pane')!;
    openPopupMenu(pane, at, menu, commands, id => void commands.get(id)?.run());
  };
  // Without a slide this is an empty map.
  const shapes = new Map(view.slide?.shapes.map(shape => [shape.id, shape]));
  /** What of a shape an effect is about. */
  const nameOf = ({ shapeId, paragraphs, diagramPart }: AnimationEffect) => {
    const shape = shapes.get(shapeId);
    // An effect on a part of a diagram names the group as its shape; the part itself is found by
    // its model id within that group.
    const inDiagram = view.slide?.shapes.find(
      each => diagramPart && each.parentGroupId === shapeId && each.smartArtShapeModelId === diagramPart,
    );
    // A part without text goes by the name of the whole diagram.
    if (inDiagram) return inDiagram.textLines?.map(({ text }) => text).join(' ') || shape?.name;
    // An effect on paragraphs shows the text of the first one. If that is empty or the effect is
    // about the whole shape, the shape's label serves, and an effect whose shape isn't found gets
    // the label for an empty name.
    return (paragraphs && shape?.textLines?.[paragraphs[0]]?.text) || shapeLabel(shape ?? { name: '' });
  };
  return (
    <div className="object-pane">
      <PaneTools ids={tools} commands={commands} />
      {view.showsMasters ? (
        <p>
          {tr(
            'What moves on masters and layouts plays in the show. Effects can be given to shapes of slides.',
          )}
        </p>
      ) : (
        effects.length === 0 && (
          <p>{tr('Nothing moves on this slide. Select a shape and choose an effect.')}</p>
        )
      )}
      {view.slide?.animationsFixed && (
        <p>{tr('The effects of this slide play in the show, but can’t be changed here.')}</p>
      )}
      <ol className="object-list effect-list" aria-label={tr('Animations')}>
        {effects.map(({ effect, place }) => (
          <li
            key={place}
            data-selected={chosen.has(place)}
            data-drop={gap === place ? 'before' : gap === place + 1 ? 'behind' : undefined}
            draggable={canDrag}
            onDragStart={event => {
              event.dataTransfer.effectAllowed = 'move';
              // The place itself travels in `dragged`; the data only gives the drag a type, as
              // some browsers start none without data.
              event.dataTransfer.setData(dragType, '');
              setDragged(place);
            }}
            onDragOver={event => dragOver(event, place)}
            onDragEnd={endDrag}
            onDrop={drop}
          >
            <button
              type="button"
              onClick={event => choose(event, place)}
              onContextMenu={event => showMenu(event, place)}
              onDoubleClick={() => void commands.get('animation.options')?.run()}
              onKeyDown={event => {
                // Removes the chosen effects, which need not be the row with the focus.
                if (event.key === 'Delete') void commands.get('animation.remove')?.run();
              }}
            >
              <span>{effect.start === 'onClick' || place === 0 || effect.trigger ? numbers[place] : ''}</span>
              <img src={effectPicture(effect)} alt="" />
              <span className="effect-subject">
                {nameOf(effect)}
                {effect.chartPart && ` · ${chartPartName(effect.chartPart)}`}
              </span>
              <small>{effectName(effect)}</small>
            </button>
          </li>
        ))}
      </ol>
    </div>
  );
}
