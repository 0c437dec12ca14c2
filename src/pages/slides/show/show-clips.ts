// The films and sounds of a show. They play unseen; the slide draws their pictures where their shapes stand, so that other
// shapes, effects and transitions go over them as over any shape.
import { clipElement, usualSettings } from '#pages/slides/clips/clip-element.ts';
import type { DeckSession } from '#pages/slides/deck/deck-session.ts';
import type { ClipSettings } from '#pptx/deck-model/animations.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';

interface PlayedClip {
  /** The part of the slide that it stands on. */
  readonly slide: string;
  readonly shape: SlideShape;
  readonly settings: Omit<ClipSettings, 'shapeId'>;
  readonly player: HTMLVideoElement;
  /** On how many slides it may still play, this one included. */
  slidesLeft: number;
  /** It was played, and shows where it stopped. */
  hasBegun: boolean;
}

/** What a slide draws in the place of a clip's poster. */
export interface ClipPicture {
  /** Nothing while the poster shows. */
  readonly film?: HTMLVideoElement;
  readonly isHidden: boolean;
  readonly fillsScreen: boolean;
  /** The texts shown with it now. */
  readonly captions: readonly string[];
}

/** Whether a clip that hides while it doesn't play is out of sight: the icon of such a sound is it all the time. */
export const isOutOfSight = (shape: SlideShape | undefined, isPlaying: boolean): boolean =>
  shape?.media?.kind === 'audio' || !isPlaying;

export class ShowClips {
  readonly #session: DeckSession;
  /** Hears when something begins to play. */
  readonly #began: () => void;
  #isSilent = false;
  #clips: readonly PlayedClip[] = [];
  #slide: Slide | undefined;

  constructor(session: DeckSession, began: () => void) {
    this.#session = session;
    this.#began = began;
  }

  get isSilent(): boolean {
    return this.#isSilent;
  }

  /** While the sound comes from another display. */
  set isSilent(on: boolean) {
    this.#isSilent = on;
    for (const { player, settings } of this.#clips) player.muted = on || settings.muted;
  }

  get isPlaying(): boolean {
    return this.#clips.some(({ player }) => !player.paused);
  }

  /** Another slide comes: what may go on over it does, everything else ends. A slide that comes again begins anew. */
  enter(slide: Slide): void {
    if (slide.partPath === this.#slide?.partPath) return;
    this.#slide = slide;
    const staying = this.#clips.filter(
      clip => clip.slide !== slide.partPath && !clip.player.paused && --clip.slidesLeft > 0,
    );
    for (const clip of this.#clips) if (!staying.includes(clip)) end(clip.player);
    this.#clips = [...staying, ...slide.shapes.flatMap(shape => this.#prepared(slide, shape))];
  }

  /** `command` as effects have it: `playFrom(0.0)`, `togglePause`, `pause`, `stop`. */
  run(shapeId: number, command: string): void {
    const clip = this.#clipOf(shapeId);
    if (!clip) return;
    const { player } = clip;
    const from = /^playFrom\(([\d.]+)\)$/.exec(command)?.[1];
    if (command === 'stop') player.currentTime = 0;
    const isHalted =
      command === 'pause' || command === 'stop' || (command === 'togglePause' && !player.paused);
    if (isHalted) {
      player.pause();
      return;
    }
    if (from !== undefined) player.currentTime = Number(from);
    clip.hasBegun = true;
    player.muted = clip.settings.muted || this.isSilent;
    // A clip that can't be played leaves its poster, and the show goes on.
    player.play().then(this.#began, error => console.error(`${clip.shape.name} can’t be played:`, error));
  }

  /** Nothing for shapes that play nothing. */
  pictureOf(shapeId: number): ClipPicture | undefined {
    const clip = this.#clipOf(shapeId);
    if (!clip) return undefined;
    const { shape, player, settings, hasBegun } = clip;
    const isOver = player.ended && settings.rewind;
    const hasFilm = hasBegun && !isOver && player.videoWidth > 0 && player.readyState >= 2;
    return {
      ...(hasFilm && { film: player }),
      isHidden: settings.hideWhenStopped && isOutOfSight(shape, hasBegun && !player.paused),
      fillsScreen: settings.fullScreen && hasFilm && !player.ended,
      captions: Array.from(player.textTracks).flatMap(cuesOf),
    };
  }

  /** Everything falls silent. */
  stop(): void {
    for (const { player } of this.#clips) end(player);
    this.#clips = [];
    this.#slide = undefined;
  }

  #clipOf(shapeId: number): PlayedClip | undefined {
    return this.#clips.findLast(({ shape }) => shape.id === shapeId);
  }

  #prepared(slide: Slide, shape: SlideShape): PlayedClip[] {
    const own = slide.clips?.find(({ shapeId }) => shapeId === shape.id);
    const settings = { ...usualSettings, ...own };
    const player = clipElement(this.#session, shape, settings);
    if (!player) return [];
    player.preload = 'auto';
    // Their texts are drawn with the slide.
    for (const track of player.textTracks)
      track.mode = track === player.textTracks[0] ? 'hidden' : 'disabled';
    return [
      {
        slide: slide.partPath,
        shape,
        settings,
        player,
        slidesLeft: settings.playAcrossSlides,
        hasBegun: false,
      },
    ];
  }
}

const cuesOf = ({ activeCues }: TextTrack): string[] =>
  Array.from(activeCues ?? [], cue => (cue as VTTCue).text.replace(/<[^>]*>/g, ''));

/** Also lets go of what was loaded. */
function end(player: HTMLVideoElement): void {
  player.pause();
  player.removeAttribute('src');
  player.load();
}
