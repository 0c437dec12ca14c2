// Plays the slide in front where it stands in the editor: how it comes, what moves on it, or both.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { ShowScreen } from './show-screen.ts';

const restMs = 300;
/** Of what would go on until a click. */
const endlessMs = 3000;

let stopLast = () => {};

/** What was just changed: the slide's transition, or the effects at these places. */
type Changed = 'transition' | readonly number[];

/** Settles when everything has played, or when a person goes on with something else. */
export async function previewSlide(view: SlideEditor, changed?: Changed): Promise<void> {
  stopLast();
  const { surface } = view;
  const slide = view.slide && playedPart(view.slide, changed);
  if (!slide || view.showsSorter || view.showsMasters) return;
  const events = new AbortController();
  const { signal } = events;
  const box = surface.slideBox();
  const room = { width: box.width * surface.scale, height: box.height * surface.scale };
  const screen = new ShowScreen(view.session, () => room);
  screen.canvas.className = 'slide-preview';
  stopLast = () => {
    events.abort();
    screen.stop();
    screen.canvas.remove();
  };
  for (const name of ['pointerdown', 'keydown', 'wheel', 'resize']) {
    addEventListener(name, stopLast, { signal, capture: true });
  }
  const isWanted = () => !signal.aborted;
  try {
    const before = slide.transition && view.deck.slides[view.current - 1];
    if (before && !before.stub) await screen.place(before, isWanted);
    if (!isWanted()) return;
    surface.canvas.overlay.append(screen.canvas);
    surface.canvas.place(screen.canvas, box);
    await screen.bring(slide, isWanted);
    while (isWanted() && screen.hasNext) await screen.next();
    const isEndless = slide.animations?.some(({ repeat }) => typeof repeat === 'string');
    await new Promise(done => setTimeout(done, isEndless ? endlessMs : restMs));
  } finally {
    if (isWanted()) stopLast();
  }
}

/** The slide with only that moving. What effects before would have hidden or moved stands where it is in the editor. */
function playedPart(slide: Slide, changed: Changed | undefined): Slide {
  if (changed === undefined) return slide;
  const { transition, animations = [], inheritedAnimations: _, ...still } = slide;
  if (changed === 'transition') return { ...still, ...(transition && { transition }) };
  return { ...still, animations: animations.filter((__, place) => changed.includes(place)).map(inCourse) };
}

/** Nobody clicks on a shape in the editor. */
const inCourse = ({ trigger: _, ...effect }: NonNullable<Slide['animations']>[number]) => effect;
