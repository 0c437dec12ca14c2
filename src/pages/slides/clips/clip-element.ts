// The browser's player of one clip.
import type { DeckSession } from '#pages/slides/deck/deck-session.ts';
import type { ClipSettings } from '#pptx/deck-model/animations.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';

/** Clips that say nothing else. */
export const usualSettings: Omit<ClipSettings, 'shapeId'> = {
  volume: 0.8,
  muted: false,
  loop: false,
  rewind: false,
  hideWhenStopped: false,
  playAcrossSlides: 1,
  fullScreen: false,
};

/** Nothing for clips that lie elsewhere: a presentation must not tell others that it was opened. */
export function clipElement(
  session: DeckSession,
  { media, name }: SlideShape,
  settings: Partial<ClipSettings> = {},
): HTMLVideoElement | undefined {
  if (!media?.partPath) return undefined;
  const player = document.createElement('video');
  player.className = 'clip-player';
  player.crossOrigin = 'use-credentials';
  player.preload = 'metadata';
  player.ariaLabel = name ?? '';
  const { volume, muted, loop } = { ...usualSettings, ...settings };
  Object.assign(player, { volume, muted, loop });
  for (const { partPath, lang, label } of media.captions ?? []) {
    const track = document.createElement('track');
    Object.assign(track, { kind: 'captions', srclang: lang, label, src: session.clipAddress(partPath) });
    track.default = player.childElementCount === 0;
    player.append(track);
  }
  player.src = session.clipAddress(media.partPath);
  return player;
}

/** Turns and mirrors a player as its shape. */
export function orientation({ rotation = 0, flipH, flipV }: SlideShape): string {
  return `rotate(${rotation}deg) scale(${flipH ? -1 : 1}, ${flipV ? -1 : 1})`;
}
