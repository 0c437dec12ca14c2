// The editor with all by which slides are changed: for keys, the pointer, menus and the ribbon.

import type { SlideLink } from '#drawing/model/links.ts';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import type { PictureSource } from '#pages/output/pictures/pages-as-pictures.ts';
import type { DiagramDesk } from '#pages/shared/diagrams/diagram-desk.ts';
import type { SavePayload } from '#shared/documents/documents.ts';
import type { SlideClips } from './clipboard/slide-clips.ts';
import type { SlideFind } from './commands/slide-find.ts';
import type { SlideEquations } from './equations/slide-equations.ts';
import type { Cropping } from './handles/cropping.ts';
import type { Pens } from './ink/pens.ts';
import type { NotesPane } from './panes/notes.ts';
import type { SectionHeaders } from './panes/section-headers.ts';
import type { ShapeDrawing } from './shapes/drawing.ts';
import type { ShapeMoves } from './shapes/shape-moves.ts';
import type { SlideObjects } from './shapes/slide-objects.ts';
import type { WaitingKeys } from './slide-editor.ts';
import type { SlideRooms } from './slide-rooms.ts';
import type { SpellingLines } from './spelling/spelling-lines.ts';
import type { SlideOverlays } from './stage/slide-overlays.ts';
import type { FormatPainter } from './typing/format-painter.ts';

export interface SlideTools extends SlideRooms {
  readonly objects: SlideObjects;
  /** The same, with the elements of a selected chart. */
  readonly charts: ChartEditor;
  readonly diagrams: DiagramDesk;
  readonly equations: SlideEquations;
  readonly clips: SlideClips;
  readonly find: SlideFind;
  readonly spelling: SpellingLines;
  readonly painter: FormatPainter;
  readonly drawing: ShapeDrawing;
  readonly pens: Pens;
  readonly cropping: Cropping;
  readonly moves: ShapeMoves;
  readonly overlays: SlideOverlays;
  /** `link` is the one on which a menu was opened. */
  readonly pointer: { readonly link: SlideLink | undefined };
  readonly keys: WaitingKeys;
  readonly sections: SectionHeaders;
  readonly notes: NotesPane;
  /** The slides as pictures. */
  readonly pictures: PictureSource;
  /** Shows the layouts as tiles, and hands over the one that is chosen. */
  openLayouts(take: (partPath: string) => void): void;
  /** The work as a file; typing goes on undisturbed. */
  copy(): Promise<SavePayload>;
}
