// What lies over the slide in front and moves with it, beside the handles of shapes.
import { MotionPaths } from '#pages/slides/animations/motion-paths.ts';
import { ClipBar } from '#pages/slides/clips/clip-bar.tsx';
import { CommentMarks } from '#pages/slides/comments/comment-marks.tsx';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';

export class SlideOverlays {
  readonly clipBar: ClipBar;
  readonly #all: readonly { update(): void; remove(): void }[];

  constructor(view: SlideRooms) {
    this.clipBar = new ClipBar(view);
    this.#all = [this.clipBar, new MotionPaths(view), new CommentMarks(view)];
  }

  /** The slide, what is selected on it or its place on the screen is another. */
  update(): void {
    for (const each of this.#all) each.update();
  }

  remove(): void {
    for (const each of this.#all) each.remove();
  }
}
