// Draws a transition from one slide to the next, frame by frame.
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import { paintFaces } from './paint-faces.ts';
import { type Shown, transitionFrame } from './transition-frame.ts';

type Still = HTMLCanvasElement | OffscreenCanvas;
type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** `old` is missing where the screen was black before. */
export interface TransitionSlides {
  readonly old: Still | undefined;
  readonly next: Still;
  /** What stands still behind both, and goes over from one to the other; black without it. */
  readonly behind?: { readonly old: Still; readonly next: Still };
}

/** Draws the moment when `at`, from 0 to 1, of the transition's time has passed. */
export function paintTransition(
  context: Context,
  { old, next, behind }: TransitionSlides,
  transition: SlideTransition,
  at: number,
): void {
  const { width, height } = context.canvas;
  context.save();
  context.resetTransform();
  if (at >= 1) {
    context.drawImage(next, 0, 0);
    context.restore();
    return;
  }
  const frame = transitionFrame(transition, at);
  const place = (still: Still | undefined, [x, y]: readonly [number, number]) => {
    if (still) context.drawImage(still, Math.round(x * width), Math.round(y * height), width, height);
  };
  context.fillStyle = '#000';
  context.fillRect(0, 0, width, height);
  if (behind) {
    place(behind.old, [0, 0]);
    context.globalAlpha = at;
    place(behind.next, [0, 0]);
    context.globalAlpha = 1;
  }
  if (frame.faces) {
    paintFaces(context, frame.faces, { old, next });
    context.restore();
    return;
  }
  if (!frame.oldOnTop) place(old, frame.old);
  context.save();
  if (frame.shown) clipTo(context, frame.shown, width, height);
  context.globalAlpha = frame.opacity;
  place(next, frame.next);
  context.restore();
  if (frame.oldOnTop) place(old, frame.old);
  context.globalAlpha = frame.black;
  if (frame.black > 0) context.fillRect(0, 0, width, height);
  context.globalAlpha = frame.white ?? 0;
  context.fillStyle = '#fff';
  if (frame.white) context.fillRect(0, 0, width, height);
  context.restore();
}

/** Only what lies in one of these forms is drawn from now on; their lengths are shares of a box at the origin. */
export function clipTo(context: Context, shown: readonly Shown[], width: number, height: number): void {
  const [middleX, middleY] = [width / 2, height / 2];
  const far = Math.hypot(middleX, middleY);
  const path = new Path2D();
  for (const each of shown) {
    if ('rect' in each) {
      const [x, y, w, h] = each.rect;
      path.rect(x * width, y * height, w * width, h * height);
    } else if ('corners' in each) {
      each.corners.forEach(([x, y], index) => {
        if (index === 0) path.moveTo(x * width, y * height);
        else path.lineTo(x * width, y * height);
      });
      path.closePath();
    } else if ('radius' in each) path.arc(middleX, middleY, each.radius * far, 0, 2 * Math.PI);
    else {
      const [from, to] = each.slice.map(turns => (turns - 0.25) * 2 * Math.PI) as [number, number];
      path.moveTo(middleX, middleY);
      path.arc(middleX, middleY, far, from, to);
      path.closePath();
    }
  }
  const hasHole = shown.some(each => 'isHole' in each);
  if (hasHole) path.rect(0, 0, width, height);
  context.clip(path, hasHole ? 'evenodd' : 'nonzero');
}
