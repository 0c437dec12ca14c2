// What is heard in the movie of a show, and for how long.
import type { SoundCue } from '#pages/output/movie/movie-sound.ts';

/** Sounds are decoded whole: longer ones would take more memory than a window has. */
const mostSeconds = 20 * 60;

export class MovieSounds {
  readonly cues: SoundCue[] = [];
  /** How much of the movie there is already. */
  ms = 0;
  /** What ends with a slide, with the number of slides that it has left. */
  readonly #clips = new Map<SoundCue, number>();
  #ofTransition: SoundCue | undefined;

  /** `film` tells how long the clip is; `from` counts from now, and so does `to`, where it ends before its slide does. */
  playClip(
    film: HTMLVideoElement,
    from: number,
    to: number,
    settings: { readonly volume: number; readonly loop: boolean; readonly playAcrossSlides: number },
  ): void {
    if (!(film.duration <= mostSeconds)) return;
    const cue = this.#play(film.src, settings, from, to);
    this.#clips.set(cue, settings.playAcrossSlides);
  }

  /** The sound of a transition goes on until the next one; without an address there is silence. */
  playTransition(address: string | undefined, loop: boolean): void {
    if (this.#ofTransition) this.#ofTransition.untilMs = this.ms;
    this.#ofTransition = address === undefined ? undefined : this.#play(address, { volume: 1, loop });
  }

  endSlide(): void {
    for (const [cue, slides] of this.#clips) {
      if (slides > 1) this.#clips.set(cue, slides - 1);
      else {
        cue.untilMs = Math.min(cue.untilMs, this.ms);
        this.#clips.delete(cue);
      }
    }
  }

  #play(
    address: string,
    { volume, loop }: Pick<SoundCue, 'volume' | 'loop'>,
    from = 0,
    to = Number.POSITIVE_INFINITY,
  ): SoundCue {
    const cue = { address, volume, loop, fromMs: this.ms + from, untilMs: this.ms + to };
    this.cues.push(cue);
    return cue;
  }
}
