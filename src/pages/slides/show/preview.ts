// Plays the slide in front where it stands in the editor: its transition, then all that moves on it.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { ShowScreen } from './show-screen.ts';

const restMs = 300;
/** Of what would go on until a click. */
const endlessMs = 3000;

let stopLast = () => {};

/** Settles when everything has played, or when a person goes on with something else. */
export async function previewSlide(view: SlideEditor): Promise<void> {
  stopLast();
  const { slide, surface } = view;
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
    const before = view.deck.slides[view.current - 1];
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
