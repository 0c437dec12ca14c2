// Cropping a picture: its edges are pulled over it, and the picture can be moved beneath them. What is cut off shows faintly.

import { type PointHandle, PointHandles } from '#pages/shared/objects/place/point-handles.ts';
import { cropBetween, type Sides, wholeIn } from '#pages/shared/pictures/crop-frames.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import { shapeById, withShape } from '#pages/slides/shapes/shape-tree.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { type ResizeHandle, resizeHandles, sideOf } from '#shapes/place/object-frame.ts';
import { pointInShape, pointOnSlide } from '#shapes/place/placed-points.ts';
import { tr } from '#types/tr.ts';
import { placedBox } from './connectors.ts';

/** No picture gets smaller than this, in points. */
const least = 3;

/** The frame of a picture in its own coordinates. */
export const frameOf = ({ width, height }: SlideShape): Sides => ({
  left: 0,
  top: 0,
  right: width,
  bottom: height,
});

/** Where the whole picture lies, with what is cropped. */
export const pictureOf = ({ width, height, imageCrop }: SlideShape): Sides =>
  wholeIn(width, height, imageCrop);

/** The shape with another frame around the picture, and the picture where it lies in the shape's old coordinates. */
export function cropped(shape: SlideShape, frame: Sides, picture: Sides): SlideShape {
  const [width, height] = [frame.right - frame.left, frame.bottom - frame.top];
  const [x, y] = pointOnSlide(placedBox(shape), [frame.left + width / 2, frame.top + height / 2]);
  const imageCrop = cropBetween(frame, picture);
  return { ...shape, left: x - width / 2, top: y - height / 2, width, height, imageCrop };
}

/** The frame after one of its handles was pulled to a point, never beyond the picture. */
export function pulledFrame(frame: Sides, picture: Sides, handle: ResizeHandle, to: Point): Sides {
  const side = sideOf(handle);
  const between = (low: number, value: number, high: number) => Math.max(low, Math.min(high, value));
  // A frame that already reaches beyond its picture may stay there.
  const [left, top] = [Math.min(picture.left, frame.left), Math.min(picture.top, frame.top)];
  const [right, bottom] = [Math.max(picture.right, frame.right), Math.max(picture.bottom, frame.bottom)];
  return {
    left: side.x < 0 ? between(left, to.x, frame.right - least) : frame.left,
    right: side.x > 0 ? between(frame.left + least, to.x, right) : frame.right,
    top: side.y < 0 ? between(top, to.y, frame.bottom - least) : frame.top,
    bottom: side.y > 0 ? between(frame.top + least, to.y, bottom) : frame.bottom,
  };
}

/** The picture moved by a distance, as far as it still fills the frame. */
export function movedPicture(frame: Sides, picture: Sides, by: Point): Sides {
  const limited = (distance: number, low: number, high: number) =>
    low > high ? 0 : Math.max(low, Math.min(high, distance));
  const x = limited(by.x, frame.right - picture.right, frame.left - picture.left);
  const y = limited(by.y, frame.bottom - picture.bottom, frame.top - picture.top);
  return {
    left: picture.left + x,
    right: picture.right + x,
    top: picture.top + y,
    bottom: picture.bottom + y,
  };
}

export const canBeCropped = ({ shapeType, elementTag, imageData, locks }: SlideShape): boolean =>
  shapeType === 'PICTURE' && elementTag !== 'p:graphicFrame' && imageData !== undefined && !locks?.resize;

export class Cropping {
  readonly #view: SlideRooms;
  readonly #handles: PointHandles;
  #id: number | undefined;
  #pulled: SlideShape | undefined;
  #shown: { readonly from: Slide; readonly slide: Slide } | undefined;

  constructor(view: SlideRooms) {
    this.#view = view;
    this.#handles = new PointHandles(view.surface.points, {
      pulled: (index, to) => this.#pull(index, to),
      done: () => this.#finish(),
      cancelled: () => this.#preview(undefined),
    });
  }

  /** Another selection ends cropping. */
  get isOn(): boolean {
    return this.#shape() !== undefined;
  }

  /** Begins with the selected picture, or ends. */
  toggle(): void {
    const [shape, ...others] = this.#view.selected;
    const begins = !this.isOn && shape && others.length === 0 && canBeCropped(shape);
    this.#id = begins ? shape.id : undefined;
    this.#view.select(this.#view.selection);
    this.#view.focusSlide();
  }

  /** Puts the handles at the picture. */
  show(): void {
    const shape = this.#shape();
    if (!shape) this.#id = undefined;
    this.#handles.show(shape ? handlesOf(shape) : []);
  }

  /** The slide with the cut-off parts of the picture behind it. */
  decorated(slide: Slide): Slide {
    const shape = this.isOn ? shapeById(slide, this.#id!) : undefined;
    if (!shape) return slide;
    if (this.#shown?.from !== slide) this.#shown = { from: slide, slide: withWholePicture(slide, shape) };
    return this.#shown.slide;
  }

  /** A press on the picture moves it beneath its edges; `true` when it was one. */
  press(pointer: PointerEvent, point: Point): boolean {
    const view = this.#view;
    const shape = this.#shape();
    if (!shape || pointer.button !== 0) return false;
    const start = pointInShape(placedBox(shape), [point.x, point.y]);
    const picture = pictureOf(shape);
    const isInside =
      start[0] > picture.left &&
      start[0] < picture.right &&
      start[1] > picture.top &&
      start[1] < picture.bottom;
    if (!isInside) return false;
    drag(view.surface.canvas, pointer, {
      move: moved => {
        const to = view.surface.toSlide(moved);
        const now = pointInShape(placedBox(shape), [to.x, to.y]);
        const by = { x: now[0] - start[0], y: now[1] - start[1] };
        this.#preview(cropped(shape, frameOf(shape), movedPicture(frameOf(shape), picture, by)));
      },
      end: cancelled => (cancelled ? this.#preview(undefined) : this.#finish()),
    });
    return true;
  }

  #shape(): SlideShape | undefined {
    const { selected, slide, readOnly } = this.#view;
    const isSelected = selected.length === 1 && selected[0]!.id === this.#id;
    return slide && isSelected && !readOnly ? selected[0] : undefined;
  }

  #pull(index: number, to: Point): void {
    const shape = this.#shape();
    const handle = resizeHandles[index];
    if (!shape || !handle) return;
    const [x, y] = pointInShape(placedBox(shape), [to.x, to.y]);
    const picture = pictureOf(shape);
    this.#preview(cropped(shape, pulledFrame(frameOf(shape), picture, handle, { x, y }), picture));
  }

  #preview(pulled: SlideShape | undefined): void {
    const view = this.#view;
    const { slide } = view;
    this.#pulled = pulled;
    if (!slide || !pulled) {
      view.front.preview(undefined);
      this.show();
      return;
    }
    this.#handles.show(handlesOf(pulled));
    view.front.preview(withWholePicture(withShape(slide, pulled), pulled), new Set([pulled.id, ghostId]));
  }

  #finish(): void {
    const view = this.#view;
    const pulled = this.#pulled;
    this.#preview(undefined);
    if (pulled) editCrop(view, pulled);
  }
}

/** Gives the slide's picture the frame and crop of this one. */
export function editCrop(view: SlideRooms, picture: SlideShape): void {
  const { slide } = view;
  if (!slide) return;
  const { left, top, width, height, imageCrop = null } = picture;
  const updates = { left, top, width, height, imageCrop };
  void view.edit([{ type: 'shape.update', slideIndex: slide.index, shapeId: String(picture.id), updates }], {
    name: tr('Crop'),
    foreseen: view.withSlide(withShape(slide, picture)),
  });
}

const ghostId = -1;

function withWholePicture(slide: Slide, shape: SlideShape): Slide {
  const { imageCrop, outline, shadow, glow, reflection, autoShapeType, connectionGeometry, ...rest } = shape;
  const picture = pictureOf(shape);
  const whole = cropped(
    { ...rest, connectionGeometry: { kind: 'preset', preset: 'rect' } },
    picture,
    picture,
  );
  const { imageCrop: _, ...ghost } = {
    ...whole,
    id: ghostId,
    imageOpacity: 0.35 * (shape.imageOpacity ?? 1),
  };
  const at = slide.shapes.findIndex(({ id }) => id === shape.id);
  return { ...slide, shapes: slide.shapes.toSpliced(at, 0, ghost) };
}

function handlesOf(shape: SlideShape): readonly PointHandle[] {
  const box = placedBox(shape);
  return resizeHandles.map(handle => {
    const side = sideOf(handle);
    const [x, y] = pointOnSlide(box, [((side.x + 1) / 2) * box.cx, ((side.y + 1) / 2) * box.cy]);
    return { kind: 'crop', at: { x, y }, side: handle, turn: box.rotation };
  });
}
