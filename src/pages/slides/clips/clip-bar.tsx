// Plays the selected film or sound where it stands on the slide, with a bar below it.
import { useEffect, useState } from 'react';
import { OverlayCards } from '#pages/shared/comments/overlay-cards.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { tr } from '#types/tr.ts';
import { clipElement, orientation } from './clip-element.ts';

/** The bar's least width and how far it stands below the clip, in pixels. */
const [leastWidth, below] = [220, 14];

/**
 * Keeps at most one player, that of the selected clip. `update` places it and draws the bar, while
 * `#take` alone creates and discards it.
 */
export class ClipBar {
  readonly #view: SlideEditor;
  readonly #cards: OverlayCards;
  #shape: SlideShape | undefined;
  #player: HTMLVideoElement | undefined;

  constructor(view: SlideEditor) {
    this.#view = view;
    this.#cards = new OverlayCards(view.surface.canvas.overlay, 'clip-bars');
  }

  /** Follows the selection, and the slide as it is scrolled and zoomed. */
  update(): void {
    const view = this.#view;
    const [shape] = view.selected;
    const isShown = view.selected.length === 1 && shape?.media && !view.showsMasters && !view.showsSorter;
    // Comes before the early return, so that a player whose clip is no longer selected is halted
    // and removed, not just left without its bar.
    this.#take(isShown ? shape : undefined);
    const player = this.#player;
    if (!shape || !player) {
      this.#cards.show(null);
      return;
    }
    const { surface } = view;
    const { x, y } = surface.fromSlide({ x: shape.left, y: shape.top });
    surface.canvas.place(player, { x, y, width: shape.width, height: shape.height });
    // Added to the transform rather than assigned, as assigning would wipe out what is already set
    // there.
    player.style.transform += ` ${orientation(shape)}`;
    // At scale 0.5, a clip 300 wide at x 100 takes 150 pixels, so the bar gets its least width of
    // 220. Its left edge is then 250 × 0.5 − 110 = 15, which keeps it centred below the clip.
    const width = Math.max(leastWidth, shape.width * surface.scale);
    const left = (x + shape.width / 2) * surface.scale - width / 2;
    const top = (y + shape.height) * surface.scale + below;
    this.#cards.show(
      <div className="clip-bar" style={{ translate: `${left}px ${top}px`, width }}>
        <PlayerBar key={shape.media?.partPath} player={player} />
      </div>,
    );
  }

  /** Plays the selected clip, or halts it. */
  toggle(): void {
    if (this.#player) toggle(this.#player);
  }

  remove(): void {
    this.#take(undefined);
    this.#cards.remove();
  }

  /**
   * The same shape with the same media keeps its player, so moving or zooming does not interrupt
   * it. Two calls in a row without a shape also count as the same and do nothing.
   */
  #take(shape: SlideShape | undefined): void {
    const isSame = shape?.id === this.#shape?.id && shape?.media?.partPath === this.#shape?.media?.partPath;
    this.#shape = shape;
    if (isSame) return;
    this.#player?.pause();
    this.#player?.remove();
    const settings = this.#view.slide?.clips?.find(({ shapeId }) => shapeId === shape?.id);
    // `loop` comes after the slide's settings and so overrides them: here a clip plays once.
    this.#player = shape && clipElement(this.#view.session, shape, { ...settings, loop: false });
    if (!this.#player) return;
    // Until it plays, the slide shows its poster.
    this.#player.hidden = true;
    // Only a film is revealed; the element of a sound stays hidden while it plays.
    if (shape?.media?.kind === 'video') this.#player.onplay = () => (this.#player!.hidden = false);
    this.#view.surface.canvas.overlay.append(this.#player);
  }
}

function toggle(player: HTMLVideoElement): void {
  // `play` returns a promise that rejects when playback can't start or is halted before it does.
  // Catching it avoids an unhandled rejection, and the bar learns of a broken clip from the error
  // event.
  if (player.paused) player.play().catch(() => {});
  else player.pause();
}

const events = ['play', 'pause', 'timeupdate', 'durationchange', 'volumechange', 'error', 'ended'];

/**
 * Minutes are not split into hours: 75.9 seconds give 1:15, and 3600 give 60:00.
 */
const clock = (seconds: number) =>
  `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`;

function PlayerBar({ player }: { readonly player: HTMLVideoElement }) {
  // The count itself is never read. Raising it draws the bar anew, and each drawing takes its
  // values from the player, which holds the only state.
  const [, setTurn] = useState(0);
  useEffect(() => {
    const heard = new AbortController();
    for (const name of events)
      player.addEventListener(name, () => setTurn(turn => turn + 1), { signal: heard.signal });
    return () => heard.abort();
  }, [player]);
  if (player.error) return <span>{tr('This kind of clip can’t be played here. It stays in the file.')}</span>;
  // The duration is NaN until the metadata has loaded and can be infinite for streams; both count
  // as 0.
  const duration = Number.isFinite(player.duration) ? player.duration : 0;
  const play = player.paused ? tr('Play') : tr('Pause');
  const sound = player.muted ? tr('Turn Sound On') : tr('Turn Sound Off');
  return (
    <>
      <button type="button" title={play} onClick={() => toggle(player)}>
        <Icon name={player.paused ? 'Play' : 'Pause'} />
      </button>
      <input
        type="range"
        aria-label={tr('Position')}
        min={0}
        max={duration || 1}
        step="any"
        value={player.currentTime}
        onChange={event => {
          player.currentTime = Number(event.target.value);
          // A sound has a `videoWidth` of 0, so only a film is shown, even while paused, to let
          // the chosen frame be seen.
          if (player.videoWidth) player.hidden = false;
        }}
      />
      <span>{`${clock(player.currentTime)} / ${clock(duration)}`}</span>
      <button
        type="button"
        title={sound}
        onClick={() => {
          // This raises volumechange, which redraws the button.
          player.muted = !player.muted;
        }}
      >
        <Icon name={player.muted ? 'SpeakerMute' : 'SpeakerBox'} />
      </button>
    </>
  );
}
