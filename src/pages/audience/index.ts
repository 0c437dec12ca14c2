// What an audience sees of a slide show. The presenter's page says what happens; the slides are drawn here, so that they are
// as sharp and as smooth as on a single display.
import { kestro } from '#bridge/kestro.ts';
import { addFontFaces } from '#pages/shared/fonts/page-fonts.ts';
import { DeckSession } from '#pages/slides/deck/deck-session.ts';
import { InkLayer } from '#pages/slides/show/ink/ink-layer.ts';
import type { FromAudience, ToAudience } from '#pages/slides/show/presenter/audience-messages.ts';
import { ShowScreen } from '#pages/slides/show/show-screen.ts';

/**
 * Messages from the presenter's page come in over a broadcast channel and drive a `ShowScreen`,
 * while keys, clicks and size changes go back over the same channel. The 'start' message builds
 * the session and the screen; slides and ink are left alone until both are there. From then on the
 * kind of each message picks what happens to the deck, the look, the ink or the slide on the
 * screen.
 */
const argument = '--kestro-road=';
const name = kestro()
  .arguments.find(each => each.startsWith(argument))
  ?.slice(argument.length);
const road = new BroadcastChannel(name ?? '');
const say = (message: FromAudience) => road.postMessage(message);

const text = document.createElement('p');
const ink = new InkLayer();
let session: DeckSession | undefined;
let screen: ShowScreen | undefined;

const slideOf = (part: string) => session?.deck.state().slides.find(({ partPath }) => partPath === part);

async function hear(message: ToAudience): Promise<void> {
  if (message.kind === 'start') {
    await addFontFaces(message.faces);
    session = DeckSession.ofShow(message);
    screen = new ShowScreen(session, () => ({ width: innerWidth, height: innerHeight }));
    document.body.replaceChildren(screen.canvas, ink.element, text);
    say({ kind: 'drawing' });
  } else if (message.kind === 'deck') session?.deck.set(message.deck);
  else if (message.kind === 'look') {
    // A blank color such as '#fff' fills the page and hides the canvas. Without one, the canvas
    // shows on black.
    document.body.style.background = message.blank ?? '#000';
    text.textContent = message.text;
    if (screen) screen.canvas.hidden = message.blank !== undefined;
  } else if (message.kind === 'ink') {
    if (screen && session) ink.show(message.strokes, screen.canvas, session.deck.state().dimensions);
  } else if (screen) {
    // Only some of the kinds name a slide. Where the deck has none with that path, 'bring' and
    // 'place' do nothing.
    const slide = 'slide' in message ? slideOf(message.slide) : undefined;
    if (message.kind === 'bring' && slide) await screen.bring(slide, () => true);
    if (message.kind === 'place' && slide) await screen.place(slide, () => true, message.done);
    if (message.kind === 'next') await screen.next(message.done);
    if (message.kind === 'back') screen.back();
    if (message.kind === 'trigger') {
      const shape = screen.slide?.shapes.find(({ id }) => id === message.shape);
      if (shape) await screen.trigger(shape);
    }
  }
}

road.onmessage = ({ data }: MessageEvent<ToAudience>) => {
  hear(data).catch(error => console.error('The show can’t go on here:', error));
};

// Whoever stands at this display leads the show, too.
addEventListener('keydown', ({ key, ctrlKey, metaKey, altKey }) => {
  if (!ctrlKey && !metaKey && !altKey) say({ kind: 'key', key });
});
addEventListener('click', ({ clientX, clientY }) => {
  const { left, top, width, height } =
    screen?.canvas.getBoundingClientRect() ?? document.body.getBoundingClientRect();
  // Sent as shares of the canvas, since the two displays may differ in size: 480 pixels into a
  // canvas 1920 wide gives 0.25. A click beside the canvas falls outside 0 to 1.
  say({ kind: 'click', x: (clientX - left) / width, y: (clientY - top) / height });
});
addEventListener('resize', () => say({ kind: 'resized' }));
// Comes last, so that `onmessage` is already set when an answer arrives.
say({ kind: 'ready' });
