// Draws what a film shows at the moment in the frame of its shape.

import type { ClipPicture } from '#pages/slides/show/show-clips.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Box } from '#types/scene.ts';

export type Canvas2D = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** Turned and mirrored as its shape, and cut as its poster. */
export function paintFilm(
  context: Canvas2D,
  { rotation = 0, flipH, flipV, imageCrop }: SlideShape,
  film: HTMLVideoElement,
  { x, y, width, height }: Box,
): void {
  // The crop is in shares of the film, counted inwards from each edge.
  const { left = 0, top = 0, right = 0, bottom = 0 } = imageCrop ?? {};
  const { videoWidth, videoHeight } = film;
  context.save();
  // The origin goes to the middle of the box, so that turning and mirroring leave the middle in
  // place; the film is then drawn from minus half its size.
  context.translate(x + width / 2, y + height / 2);
  context.rotate((rotation * Math.PI) / 180);
  // Coming after the turn, this mirrors the film along its own axes, not those of the slide.
  context.scale(flipH ? -1 : 1, flipV ? -1 : 1);
  context.drawImage(
    film,
    left * videoWidth,
    top * videoHeight,
    (1 - left - right) * videoWidth,
    (1 - top - bottom) * videoHeight,
    -width / 2,
    -height / 2,
    width,
    height,
  );
  context.restore();
}

/** As large as fits the screen, on black. */
export function paintFullScreen(context: Canvas2D, clip: ClipPicture): void {
  const { width, height } = context.canvas;
  const film = clip.film!;
  // The tighter side decides. A film of 640 × 480 on 1920 × 1080 gets 2.25, so it is 1440 wide
  // with 240 of black on either side.
  const scale = Math.min(width / film.videoWidth, height / film.videoHeight);
  const [across, down] = [film.videoWidth * scale, film.videoHeight * scale];
  const box = { x: (width - across) / 2, y: (height - down) / 2, width: across, height: down };
  context.fillStyle = '#000';
  context.fillRect(0, 0, width, height);
  context.drawImage(film, box.x, box.y, across, down);
  paintCaptions(context, clip, box);
}

/** White on dark, at the lower edge of the film. */
export function paintCaptions(
  context: Canvas2D,
  { captions }: ClipPicture,
  { x, y, width, height }: Box,
): void {
  const lines = captions.flatMap(text => text.split('\n'));
  const size = Math.max(12, height / 18);
  context.font = `${size}px sans-serif`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  for (const [index, line] of lines.entries()) {
    // The last line is 1.1 sizes above the lower edge, each earlier one 1.4 higher, which is the
    // height of its dark box, so the boxes meet without a gap. Two lines of size 20 are 50 and 22
    // above the edge.
    const middle = y + height - size * (1.1 + 1.4 * (lines.length - 1 - index));
    const across = context.measureText(line).width + size;
    context.fillStyle = 'rgb(0 0 0 / 0.75)';
    context.fillRect(x + (width - across) / 2, middle - size * 0.7, across, size * 1.4);
    context.fillStyle = '#fff';
    context.fillText(line, x + width / 2, middle, width);
  }
}
