// The slide on the screen of a show: how it comes, what moves on it click by click, and how it stands in between.
import type { DeckSession, ReadySlide } from '#pages/slides/deck/deck-session.ts';
import { type SlideMoment, transitionPainter } from '#pages/slides/transitions/morph.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide, SlideTransition } from '#pptx/deck-model/slide.ts';
import { transitionMs } from '#pptx/edit/transitions/speeds.ts';
import { AnimatedSlide } from './animations/animated-slide.ts';
import { restMs } from './movie/slide-times.ts';
import { playFrames } from './play-frames.ts';
import type { ScreenStep } from './presenter/audience-messages.ts';
import { ShowClips } from './show-clips.ts';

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
  readonly #clips: ShowClips;
  /** Whether each frame is drawn already, since something moves. */
  #isMoving = false;
  /** Whether a film, or an effect without an end, has the screen drawn anew. */
  #followsMotion = false;
  /** The screen before the slide that comes now, and the slide on it. */
  #before: OffscreenCanvas | undefined;
  #slideBefore: SlideMoment | undefined;

  /** Hears each step, so that another display can follow. */
  told: (step: ScreenStep) => void = () => {};

  /** Hears when the next click brings something else than before. */
  stepped: () => void = () => {};

  constructor(session: DeckSession, room: () => { readonly width: number; readonly height: number }) {
    this.#session = session;
    this.#room = room;
    this.#clips = new ShowClips(session, () => this.#followMotion());
  }

  /** While another display plays films and sounds. */
  set isSilent(on: boolean) {
    this.#clips.isSilent = on;
    if (on) this.#sound?.pause();
  }

  get slide(): Slide | undefined {
    return this.#shown?.ready.slide;
  }

  /** Whether the slide's transition plays. */
  get isComing(): boolean {
    return this.#isComing;
  }

  /** Whether a click still brings something on this slide. */
  get hasNext(): boolean {
    return this.#shown !== undefined && this.#done < this.#shown.steps.length;
  }

  /** The slide as the next click leaves it; nothing when that leads to another one. */
  get upcoming(): OffscreenCanvas | undefined {
    return this.hasNext ? this.#shown?.still('all', this.#done + 1) : undefined;
  }

  /** How long it stands still before it goes on by itself, where the slide stays for `staysMs` in all. */
  restMs(staysMs: number): number {
    return restMs(staysMs, this.#shown?.steps ?? []);
  }

  /**
   * Brings a slide with its transition and what plays by itself; settles when all of that is over. `isCurrent` tells
   * whether it is still wanted when its pictures are there.
   */
  async bring(slide: Slide, isCurrent: () => boolean): Promise<void> {
    this.told({ kind: 'bring', slide: slide.partPath });
    const ready = await this.#session.ready(slide);
    if (!isCurrent()) return;
    // What begins again, such as after the screen changed its size, begins from the same slide.
    const old = this.#isComing ? this.#before : this.#still();
    if (!this.#isComing) this.#slideBefore = this.#shown && { slide: this.#shown, done: this.#done };
    const signal = this.#begin();
    this.#before = old;
    this.#clips.enter(slide);
    const pixels = this.#fit();
    const shown = this.#place(this.#animated(ready, pixels), 0);
    const next = new OffscreenCanvas(this.canvas.width, this.canvas.height);
    shown.paint(next.getContext('2d')!, 0);
    const { transition } = slide;
    this.#play(transition?.sound);
    this.#isComing = true;
    if (transition) {
      const lasts = transitionMs(transition);
      const slides = { old: this.#slideBefore, next: { slide: shown, done: 0 } };
      const paint = transitionPainter(transition, { old, next }, slides, pixels);
      const draw = (ms: number) => paint(this.#context, lasts > 0 ? ms / lasts : 1);
      await this.#move(lasts, draw, signal);
    } else this.#context.drawImage(next, 0, 0);
    if (signal.aborted) return;
    this.#isComing = false;
    if (shown.steps[0]?.isAutomatic) await this.#advance();
  }

  /** Shows a slide as it stands after `done` steps: all of them, or as many as now where it is there already. */
  async place(slide: Slide, isCurrent: () => boolean, done?: number): Promise<void> {
    const ready = await this.#session.ready(slide);
    if (!isCurrent()) return;
    this.#begin();
    const isSame = this.#shown?.ready.slide.partPath === slide.partPath;
    this.#clips.enter(slide);
    const next = this.#animated(ready);
    const known = done ?? (isSame ? this.#done : next.steps.length);
    this.#place(next, Math.min(known, next.steps.length));
    this.told({ kind: 'place', slide: slide.partPath, done: this.#done });
    next.paint(this.#context, this.#done);
    next.rest();
    if (next.moves(this.#done)) this.#followMotion();
  }

  /** Plays what the next click brings, and settles when it is over. Who follows another display says how far that was. */
  async next(done = this.#done): Promise<void> {
    this.told({ kind: 'next', done });
    this.#done = done;
    await this.#advance();
  }

  async #advance(): Promise<void> {
    const shown = this.#shown;
    if (!shown || !this.hasNext) return;
    const signal = this.#begin();
    const step = this.#done++;
    this.stepped();
    const { durationMs, effects, isEndless } = shown.steps[step]!;
    const calls = effects.filter(({ effect }) => effect.command);
    const draw = (ms: number) => {
      while (calls[0] && ms >= calls[0].from) {
        const { shapeId, command } = calls.shift()!.effect;
        this.#clips.run(shapeId, command!);
      }
      this.#paint(shown, step, ms);
    };
    const playing = this.#move(durationMs, draw, signal).then(() => {
      if (shown === this.#shown) shown.rest();
      if (shown.moves(this.#done)) this.#followMotion();
    });
    // The next slide may come by itself all the same.
    if (!isEndless) await playing;
  }

  /** Whether a click on a shape starts something of its own. */
  isTrigger({ id, media }: SlideShape): boolean {
    return this.#shown?.hasTrigger(id) === true || media?.partPath !== undefined;
  }

  /** Plays what a click on a shape starts. A film or sound that has no effects of its own plays or halts. */
  async trigger(shape: SlideShape): Promise<void> {
    const shown = this.#shown;
    this.told({ kind: 'trigger', shape: shape.id });
    if (!shown?.hasTrigger(shape.id)) {
      this.#clips.run(shape.id, 'togglePause');
      return;
    }
    shown.trigger(shape.id, this.#done);
    await this.#advance();
  }

  /** Takes the last click on this slide back; false when there was none. */
  back(): boolean {
    const shown = this.#shown;
    const first = shown?.steps[0]?.isAutomatic ? 1 : 0;
    if (!shown || this.#done <= first) return false;
    this.told({ kind: 'back' });
    this.#begin();
    this.#done--;
    this.stepped();
    shown.paint(this.#context, this.#done);
    shown.rest();
    return true;
  }

  stop(): void {
    this.#begin();
    this.#shown = undefined;
    this.#clips.stop();
    this.#sound?.pause();
  }

  get #context(): CanvasRenderingContext2D {
    return this.canvas.getContext('2d')!;
  }

  /** What plays now jumps to its end. */
  #begin(): AbortSignal {
    this.#playing.abort();
    this.#isComing = false;
    this.#isMoving = false;
    this.#playing = new AbortController();
    return this.#playing.signal;
  }

  #animated(ready: ReadySlide, pixels = this.#fit()): AnimatedSlide {
    const isStill = this.#session.deck.state().show?.withoutAnimation;
    return new AnimatedSlide(ready, pixels, id => this.#clips.pictureOf(id), isStill);
  }

  async #move(durationMs: number, draw: (ms: number) => void, signal: AbortSignal): Promise<void> {
    this.#isMoving = true;
    await playFrames(durationMs, draw, signal);
    // Whatever began meanwhile moves on.
    if (!signal.aborted) this.#isMoving = false;
  }

  /** Draws the slide with each picture of a film, until the last one has stopped and nothing else moves on. */
  #followMotion(): void {
    if (this.#followsMotion) return;
    this.#followsMotion = true;
    const next = () => {
      this.#followsMotion = this.#clips.isPlaying || this.#shown?.moves(this.#done) === true;
      if (!this.#isMoving && !this.#isComing) this.#shown?.paint(this.#context, this.#done);
      if (this.#followsMotion) requestAnimationFrame(next);
    };
    next();
  }

  #place(next: AnimatedSlide, done: number): AnimatedSlide {
    this.#shown = next;
    this.#done = done;
    this.stepped();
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
    return scale * devicePixelRatio;
  }

  #play(sound: SlideTransition['sound']): void {
    if (!sound || this.#clips.isSilent) return;
    this.#sound?.pause();
    if (sound.type !== 'file' || !sound.partPath) return;
    this.#sound = new Audio();
    this.#sound.crossOrigin = 'use-credentials';
    this.#sound.loop = sound.loop;
    this.#sound.src = this.#session.clipAddress(sound.partPath);
    // A sound that can't be played doesn't stop the show.
    this.#sound.play().catch(error => console.error(`The sound ${sound.name} can't be played:`, error));
  }
}
