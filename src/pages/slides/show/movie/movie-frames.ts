// A show as the frames of a movie: transitions, effects and films as the player has them, and clicks in equal distances.
import type { MovieStill } from '#pages/output/movie/encode-movie.ts';
import { clipElement, usualSettings } from '#pages/slides/clips/clip-element.ts';
import type { DeckSession } from '#pages/slides/deck/deck-session.ts';
import { AnimatedSlide } from '#pages/slides/show/animations/animated-slide.ts';
import { type ClipPicture, isOutOfSight } from '#pages/slides/show/show-clips.ts';
import { type SlideMoment, transitionPainter } from '#pages/slides/transitions/morph.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { transitionMs } from '#pptx/edit/transitions/speeds.ts';
import type { MovieSounds } from './movie-sounds.ts';
import { restMs } from './slide-times.ts';

/** Of slides that wait for a click. */
const usualMs = 5000;
/**
 * Keeps a slide in sight between clicks even where its effects use up its whole time and `restMs`
 * gives 0.
 */
const leastMs = 500;
/** Between two frames of what moves. */
const frameMs = 40;
const [mostAcross, mostDown] = [1920, 1080];

/** `sounds` hears what begins and ends meanwhile. */
export async function* movieFrames(
  session: DeckSession,
  slides: readonly Slide[],
  sounds: MovieSounds,
): AsyncGenerator<MovieStill> {
  const { width, height } = session.deck.state().dimensions;
  // The largest size that fits into both limits, with the slide's proportions kept: 720 by 540
  // gives the smaller of 2.67 and 2, so 1440 by 1080.
  const scale = Math.min(mostAcross / width, mostDown / height);
  const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale));
  const pixels = scale;
  let before: OffscreenCanvas | undefined;
  let slideBefore: SlideMoment | undefined;
  for (const [index, slide] of slides.entries()) {
    const films = new MovieFilms(session, slide, sounds);
    const shown = new AnimatedSlide(await session.ready(slide), pixels, films.pictureOf);
    // Read anew at each call, so the slide's clock goes on with the movie's time and not with the
    // time that encoding takes.
    shown.clock = () => sounds.ms;
    const done = (index + 1) / slides.length;
    const sound = slide.transition?.sound;
    // Comes before the first still, so that the sound begins where the slide does. A slide without
    // a sound leaves the last one going, while a sound that isn't a file passes no address and
    // ends it.
    if (sound) {
      const part = sound.type === 'file' ? sound.partPath : undefined;
      sounds.playTransition(part && session.clipAddress(part), sound.type === 'file' && sound.loop);
    }
    const take = { shown, films, canvas, before, slideBefore, pixels, done };
    for await (const still of framesOf(slide, take)) {
      // Counted before the generator is asked for its next still: a clip that begins there takes
      // its start from `ms`, which must hold all frames so far.
      sounds.ms += still.durationMs;
      yield still;
    }
    // Only after the last still, since clips that end here are cut at the present `ms`.
    sounds.endSlide();
    // All slides are painted on the same canvas, so the last picture has to be copied before the
    // next slide goes over it.
    before = copyOf(canvas);
    slideBefore = { slide: shown, done: shown.steps.length };
    films.end();
  }
}

interface Take {
  readonly shown: AnimatedSlide;
  readonly films: MovieFilms;
  readonly canvas: OffscreenCanvas;
  readonly before: OffscreenCanvas | undefined;
  readonly slideBefore: SlideMoment | undefined;
  /** For each point. */
  readonly pixels: number;
  readonly done: number;
}

/**
 * Yields the transition, then each step, with a rest before those that wait for a click, and a
 * last rest. Every still holds the same canvas, so its picture must be used before the next one is
 * asked for.
 */
async function* framesOf(slide: Slide, take: Take): AsyncGenerator<MovieStill> {
  const { shown, films, canvas, before, slideBefore, pixels, done } = take;
  const context = canvas.getContext('2d')!;
  const { steps } = shown;
  // A slide without steps or a time of its own rests for 5000 ms. With one click that plays for
  // 1000 ms, there are two rests of (5000 - 1000) / 2 = 2000 ms, again 5000 in all.
  const rest = Math.max(leastMs, restMs(slide.transition?.advanceAfterMs ?? usualMs, steps));
  const still = (durationMs: number, follows = false): MovieStill => ({
    picture: canvas,
    durationMs,
    follows,
    done,
  });
  /** The slide between two clicks, on which something may still move. */
  function* resting(after: number): Generator<MovieStill> {
    // When nothing moves, one still lasts for the whole rest and the loop runs once.
    const lasts = shown.moves(after) ? frameMs : rest;
    for (let ms = 0; ms < rest; ms += lasts) {
      shown.paint(context, after);
      yield still(lasts, ms > 0);
    }
  }
  const { transition } = slide;
  const lasts = transition ? transitionMs(transition) : 0;
  if (transition && lasts > 0) {
    shown.paint(context, 0);
    // The next slide is painted and copied first, because the transition then draws on this very
    // canvas.
    const stills = { old: before, next: copyOf(canvas) };
    const slides = { old: slideBefore, next: { slide: shown, done: 0 } };
    const paint = transitionPainter(transition, stills, slides, pixels);
    // Starts at 0 and stops short of 1: at 1000 ms, the last still is at 0.96, and the whole slide
    // follows with the first step or rest. Times are rounded up to whole frames, so 100 ms takes
    // three stills.
    for (let ms = 0; ms < lasts; ms += frameMs) {
      paint(context, ms / lasts);
      yield still(frameMs, ms > 0);
    }
  }
  for (const [index, step] of steps.entries()) {
    if (!step.isAutomatic) yield* resting(index);
    // An endless step would never let the movie go on, so it gets the length of one rest.
    const end = step.isEndless ? rest : step.durationMs;
    await films.begin(step.effects, end);
    for (let ms = 0; ms < end; ms += frameMs) {
      // The films have to arrive at this moment before the slide is painted, or the frame would
      // have an earlier picture of them.
      await films.show(ms);
      shown.paint(context, index, ms);
      yield still(frameMs, ms > 0);
    }
  }
  yield* resting(steps.length);
}

function copyOf(canvas: OffscreenCanvas): OffscreenCanvas {
  const copy = new OffscreenCanvas(canvas.width, canvas.height);
  copy.getContext('2d')!.drawImage(canvas, 0, 0);
  return copy;
}

/** The films of one slide, each led to the very moment of a frame. */
class MovieFilms {
  readonly #session: DeckSession;
  readonly #slide: Slide;
  readonly #sounds: MovieSounds;
  /**
   * By the ids of their shapes. They stay here until the slide ends, so a film from an earlier
   * step is still in the picture.
   */
  readonly #films = new Map<number, HTMLVideoElement>();
  /** Those that the step started, with the time in the step. */
  #begun: { readonly film: HTMLVideoElement; readonly from: number }[] = [];

  constructor(session: DeckSession, slide: Slide, sounds: MovieSounds) {
    this.#session = session;
    this.#slide = slide;
    this.#sounds = sounds;
  }

  /**
   * An arrow function, as it is passed on without its object. A film counts once it has data for
   * its present position (`readyState` of 2 or more) and a width, which clips with only sound
   * don't have.
   */
  readonly pictureOf = (shapeId: number): ClipPicture | undefined => {
    const film = this.#films.get(shapeId);
    const { hideWhenStopped, fullScreen } = this.#settingsOf(shapeId);
    const shape = this.#slide.shapes.find(({ id }) => id === shapeId);
    const hasFilm = film !== undefined && film.readyState >= 2 && film.videoWidth > 0;
    return {
      ...(hasFilm && { film }),
      isHidden: hideWhenStopped && isOutOfSight(shape, film !== undefined),
      fillsScreen: hasFilm && fullScreen,
      captions: [],
    };
  };

  /** `lasts` is how long the films of this step move on. */
  async begin(effects: AnimatedSlide['steps'][number]['effects'], lasts: number): Promise<void> {
    // Replaces the films of the step before: those are no longer sought, and stand at their last
    // frame.
    this.#begun = effects.flatMap(({ effect, from }) => {
      const shape = this.#slide.shapes.find(({ id }) => id === effect.shapeId);
      if (!shape?.media || !effect.command?.startsWith('playFrom')) return [];
      const film = clipElement(this.#session, shape, { muted: true });
      if (!film) return [];
      film.preload = 'auto';
      this.#films.set(shape.id, film);
      return [{ film, from }];
    });
    // The size and length of a clip are known only after loading, and both are read below.
    await Promise.all(this.#begun.map(({ film }) => heard(film, 'loadeddata')));
    for (const [id, film] of this.#films) {
      const from = this.#begun.find(each => each.film === film)?.from;
      const settings = this.#settingsOf(id);
      const isFilm = film.videoWidth > 0;
      // A film is heard as long as its step shows it moving; a clip without a picture has no such
      // end and goes on until its slides are over.
      if (from !== undefined && !settings.muted)
        this.#sounds.playClip(film, from, isFilm ? lasts : Number.POSITIVE_INFINITY, settings);
    }
  }

  /**
   * Films whose turn hasn't come stay where they are. One that begins at 400 ms is led to 0.6
   * seconds when the step is at 1000.
   */
  async show(ms: number): Promise<void> {
    await Promise.all(
      this.#begun.map(({ film, from }) => (ms >= from ? seek(film, (ms - from) / 1000) : undefined)),
    );
  }

  end(): void {
    for (const film of this.#films.values()) {
      // Taking the address away and loading again makes the element let go of its file and
      // decoder.
      film.removeAttribute('src');
      film.load();
    }
  }

  #settingsOf(id: number) {
    return { ...usualSettings, ...this.#slide.clips?.find(({ shapeId }) => shapeId === id) };
  }
}

/** Films that can't be decoded leave their posters. */
function seek(film: HTMLVideoElement, seconds: number): Promise<void> {
  // Listens before the time is set, so that the event can't be missed.
  const seeked = heard(film, 'seeked');
  film.currentTime = seconds;
  return seeked;
}

function heard(film: HTMLVideoElement, event: 'loadeddata' | 'seeked'): Promise<void> {
  const { promise, resolve } = Promise.withResolvers<void>();
  // An error from before fires no event again, and waiting for one would hold up the movie for
  // good.
  if (film.error) resolve();
  for (const name of [event, 'error']) film.addEventListener(name, () => resolve(), { once: true });
  return promise;
}
