// Moving, resizing and turning the selected shapes with the mouse: the slide shows them where they would be.
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import { ObjectMoves } from '#pages/shared/objects/place/object-moves.ts';
import { PointEditing } from '#pages/shared/objects/place/point-editing.ts';
import type { SlideClips } from '#pages/slides/clipboard/slide-clips.ts';
import { gridOf, gridSettings, unitsPerMm } from '#pages/slides/grid/grid-settings.ts';
import { guideBoxes } from '#pages/slides/grid/guides.ts';
import { keptToGrid } from '#pages/slides/grid/keep-to-grid.ts';
import { attachedTo } from '#pages/slides/handles/connectors.ts';
import type { Cropping } from '#pages/slides/handles/cropping.ts';
import type { ShapeHandles } from '#pages/slides/handles/shape-handles.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { FormatPainter } from '#pages/slides/typing/format-painter.ts';
import { fittedShapes } from '#pages/slides/typing/text-target.ts';
import type { Moves } from '#shapes/place/frames.ts';
import { withDrawnRows } from './drawn-height.ts';
import { movedSlide } from './frames.ts';
import { withMembers } from './selection.ts';
import type { SlideObjects } from './slide-objects.ts';

interface MovedOn extends SlideRooms {
  readonly objects: SlideObjects;
  readonly charts: ChartEditor;
  readonly clips: SlideClips;
  readonly painter: FormatPainter;
  readonly cropping: Cropping;
  readonly shapeHandles: ShapeHandles;
}

/**
 * Ties the shared tools for moving objects and for editing points to the slide. Both work in the
 * coordinates of the surface and reach the slide through the same pair of conversions. While a
 * gesture runs, `#preview` changes just what the front shows.
 */
export class ShapeMoves {
  readonly #view: MovedOn;
  readonly #moves: ObjectMoves;
  readonly points: PointEditing;

  constructor(view: MovedOn) {
    this.#view = view;
    const { surface } = view;
    // Built before the moves, whose `isBusy` asks it. Its `refresh` leads to `show`, which uses
    // both fields, so it may run only once the constructor is through.
    const points = new PointEditing({
      surface: surface.canvas,
      editor: view.objects,
      toSurface: frame => surface.fromSlide(frame),
      // The converted values are spread last and replace those of the frame; whatever `toSlide`
      // does not return stays as it was.
      fromSurface: frame => ({ ...frame, ...surface.toSlide(frame) }),
      refresh: () => this.show(),
      reshape: (name, { id }, paths) => view.objects.reshape(name, id, paths),
    });
    this.points = points;
    this.#moves = new ObjectMoves({
      surface: surface.canvas,
      editor: view.objects,
      showsPoints: true,
      // A getter, as are `isBusy` and `inner`: the value is read when it is asked for, while a
      // plain property would keep the one from construction.
      get zoom() {
        return surface.scale;
      },
      get isBusy() {
        return view.readOnly || view.cropping.isOn || points.isOn;
      },
      toSurface: frame => surface.fromSlide(frame),
      fromSurface: frame => ({ ...frame, ...surface.toSlide(frame) }),
      preview: moves => this.#preview(moves),
      lines: () => (gridSettings.state().guides ? guideBoxes(view) : []),
      // Alt lets a frame stay off the grid even while snapping is on.
      settle: (before, frame, { altKey }) => {
        const { snapToGrid, spacing } = gridOf(view.deck);
        return snapToGrid && !altKey ? keptToGrid(before, frame, spacing * unitsPerMm) : frame;
      },
      copy: by => void view.clips.duplicate(by),
      focus: () => view.focusSlide(),
      get inner() {
        return view.charts.inner;
      },
    });
  }

  /** Puts the handles around the selected shapes. */
  show(): void {
    this.#view.cropping.show();
    this.#view.shapeHandles.show();
    this.#moves.show();
    this.points.show();
  }

  /** A selected shape was pressed. `afterClick` comes when it is let go at the same place. */
  startMove(pointer: PointerEvent, afterClick?: () => void): void {
    const { painter } = this.#view;
    // Listens on the window, so the painter also finishes when the pointer is let go outside the
    // shape; `once` keeps listeners from piling up over several presses.
    if (painter.isOn) addEventListener('pointerup', () => painter.finish(), { once: true });
    this.#moves.startMove(pointer, afterClick);
  }

  /** A menu is to open there. */
  point(event: MouseEvent): Promise<void> {
    return this.#moves.point(event);
  }

  #preview(moves: Moves | undefined): void {
    const { front, shapeHandles, selection, session } = this.#view;
    // The rows are brought to their drawn heights before the moves are applied, so the steps below
    // start from the table as it is seen. No moves means that the preview ends and the handles go
    // back to the real slide.
    const slide = moves && this.#view.slide && withDrawnRows(session, this.#view.slide, moves);
    if (!moves || !slide) {
      front.preview(undefined);
      shapeHandles.show();
      return;
    }
    // Members come along because a group's id alone would not name the shapes inside it.
    const moving = withMembers(slide, selection.shapes);
    const after = fittedShapes(this.#view, slide, movedSlide(slide, moves)).slide;
    // What `attachedTo` finds for the moving shapes changes with them, so it belongs to the same
    // set. The handles below get the fitted slide too, and so match the preview.
    front.preview(after, new Set([...moving, ...attachedTo(slide, moving)]));
    shapeHandles.show(after);
  }
}
