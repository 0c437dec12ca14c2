// The slide on the screen of a show: how it comes, what moves on it click by click, and how it stands in between.
import type { DeckSession } from '#pages/slides/deck/deck-session.ts';
import { paintTransition } from '#pages/slides/transitions/paint-transition.ts';
import type { Slide, SlideTransition } from '#pptx/deck-model/slide.ts';
import { transitionMs } from '#pptx/edit/transitions/speeds.ts';
import { pointsPerPixel } from '#types/units.ts';
import { AnimatedSlide } from './animated-slide.ts';
import { playFrames } from './play-frames.ts';

export class ShowScreen {
  readonly canvas = document.createElement('canvas');
  readonly #session: DeckSession;
  /** How much room there is, in pixels of the page. */
  readonly #room: () => { readonly width: number; readonly height: number };
  #shown: AnimatedSlide | undefined;
  /** How many of the slide's steps are over, or play now. */
  #done = 0;
  #playing = new AbortController();
  #sound: HTMLAudioElement | undefined;
  #isComing = false;
  /** The screen before the slide that comes now. */
  #before: OffscreenCanvas | undefined;

  constructor(session: DeckSession, room: () => { readonly width: number; readonly height: number }) {
    this.#session = session;
    this.#room = room;
  }

  /** Whether the slide's transition plays. */
  get isComing(): boolean {
    return this.#isComing;
  }

  /** Whether a click still brings something on this slide. */
  get hasNext(): boolean {
    return this.#shown !== undefined && this.#done < this.#shown.steps.length;
  }

  /**
   * Brings a slide with its transition and what plays by itself; settles when all of that is over. `isCurrent` tells
   * whether it is still wanted when its pictures are there.
   */
  async bring(slide: Slide, isCurrent: () => boolean): Promise<void> {
    const ready = await this.#session.ready(slide);
    if (!isCurrent()) return;
    // What begins again, such as after the screen changed its size, begins from the same slide.
    const old = this.#isComing ? this.#before : this.#still();
    const signal = this.#begin();
    this.#before = old;
    const shown = this.#place(new AnimatedSlide(ready, this.#fit()), 0);
    const next = new OffscreenCanvas(this.canvas.width, this.canvas.height);
    shown.paint(next.getContext('2d')!, 0);
    const { transition } = slide;
    this.#play(transition?.sound);
    this.#isComing = true;
    if (transition) {
      const lasts = transitionMs(transition);
      const slides = { old, next };
      const draw = (ms: number) =>
        paintTransition(this.#context, slides, transition, lasts > 0 ? ms / lasts : 1);
      await playFrames(lasts, draw, signal);
    } else this.#context.drawImage(next, 0, 0);
    if (signal.aborted) return;
    this.#isComing = false;
    if (shown.steps[0]?.isAutomatic) await this.next();
  }

  /** Shows a slide as it stands when all of it has played, or, when it is there already, as it stands now. */
  async place(slide: Slide, isCurrent: () => boolean): Promise<void> {
    const ready = await this.#session.ready(slide);
    if (!isCurrent()) return;
    this.#begin();
    const isSame = this.#shown?.ready.slide.partPath === slide.partPath;
    const next = new AnimatedSlide(ready, this.#fit());
    this.#place(next, isSame ? Math.min(this.#done, next.steps.length) : next.steps.length);
    next.paint(this.#context, this.#done);
    next.rest();
  }

  /** Plays what the next click brings, and settles when it is over. */
  async next(): Promise<void> {
    const shown = this.#shown;
    if (!shown || !this.hasNext) return;
    const signal = this.#begin();
    const step = this.#done++;
    const { durationMs } = shown.steps[step]!;
    await playFrames(durationMs, ms => this.#paint(shown, step, ms), signal);
    if (shown === this.#shown) shown.rest();
  }

  /** Takes the last click on this slide back; false when there was none. */
  back(): boolean {
    const shown = this.#shown;
    const first = shown?.steps[0]?.isAutomatic ? 1 : 0;
    if (!shown || this.#done <= first) return false;
    this.#begin();
    this.#done--;
    shown.paint(this.#context, this.#done);
    shown.rest();
    return true;
  }

  stop(): void {
    this.#begin();
    this.#sound?.pause();
  }

  get #context(): CanvasRenderingContext2D {
    return this.canvas.getContext('2d')!;
  }

  /** What plays now jumps to its end. */
  #begin(): AbortSignal {
    this.#playing.abort();
    this.#isComing = false;
    this.#playing = new AbortController();
    return this.#playing.signal;
  }

  #place(next: AnimatedSlide, done: number): AnimatedSlide {
    this.#shown = next;
    this.#done = done;
    return next;
  }

  #paint(shown: AnimatedSlide, done: number, ms: number): void {
    // A step at its very end is one that is over.
    if (ms >= (shown.steps[done]?.durationMs ?? 0)) shown.paint(this.#context, done + 1);
    else shown.paint(this.#context, done, ms);
  }

  /** What is on the screen now; nothing before the first slide. */
  #still(): OffscreenCanvas | undefined {
    if (!this.#shown) return undefined;
    const still = new OffscreenCanvas(this.canvas.width, this.canvas.height);
    still.getContext('2d')!.drawImage(this.canvas, 0, 0);
    return still;
  }

  /** Gives the canvas the room that there is, and answers its pixels for each point. */
  #fit(): number {
    const { width, height } = this.#session.deck.state().dimensions;
    const room = this.#room();
    const scale = Math.min(room.width / width, room.height / height);
    const [across, down] = [width, height].map(length => Math.round(length * scale * devicePixelRatio));
    const { canvas } = this;
    if (canvas.width !== across) canvas.width = across!;
    if (canvas.height !== down) canvas.height = down!;
    Object.assign(canvas.style, { width: `${width * scale}px`, height: `${height * scale}px` });
    return (scale * devicePixelRatio) / pointsPerPixel;
  }

  #play(sound: SlideTransition['sound']): void {
    if (!sound) return;
    this.#sound?.pause();
    if (sound.type !== 'file' || !sound.partPath) return;
    this.#sound = new Audio();
    this.#sound.crossOrigin = 'use-credentials';
    this.#sound.loop = sound.loop;
    this.#sound.src = this.#session.partAddress(sound.partPath);
    // A sound that can't be played doesn't stop the show.
    this.#sound.play().catch(error => console.error(`The sound ${sound.name} can't be played:`, error));
  }
}
