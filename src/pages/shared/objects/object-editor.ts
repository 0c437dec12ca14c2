// Shapes, pictures and other drawn objects, as the tools of the window know them. An editor answers what stands here,
// and gets handles, keys, guides, arranging, the format tab and panes for its objects.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { RelativeRect } from '#drawing/model/paint.ts';
import type { FormatChange, ObjectFormat } from '#shapes/format/object-format.ts';
import type { Side } from '#shapes/place/arranged.ts';
import type { ConnectorPlace } from '#shapes/place/connector-route.ts';
import type { Moves } from '#shapes/place/frames.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import type { Box } from '#types/scene.ts';
import type { LetterPaint } from './commands/letter-commands.ts';
import type { DocumentPictures } from './document-pictures.ts';
import type { FormatSection } from './panes/section.ts';

/**
 * A `frame` is a table, diagram or another thing that has no fill or line of its own. A chart looks as its selected element
 * does.
 */
export type ObjectKind = 'shape' | 'textBox' | 'line' | 'picture' | 'group' | 'frame' | 'chart';

/** Lengths are points from the corner of the slide, page or sheet. */
export interface DrawnObject {
  readonly id: string;
  readonly name: string;
  readonly kind: ObjectKind;
  readonly frame: ObjectFrame;
  /** The group that it is a member of. */
  readonly group?: string;
  /**
   * What can't be done with it; one that `follows` goes where others lead it, such as a line between two shapes. Older
   * formats know no `effects`.
   */
  readonly locks?: {
    readonly [what in 'move' | 'resize' | 'turn' | 'order' | 'follows' | 'effects']?: boolean;
  };
  readonly format: ObjectFormat;
}

/** A connection site of an object, by its number. */
export interface AttachedEnd {
  readonly id: string;
  readonly site: number;
}

/** An object to which the ends of lines can be attached. */
export interface ConnectedObject {
  readonly id: string;
  readonly frame: ObjectFrame;
  /** By their numbers; some are of no use. */
  readonly sites: readonly (ConnectorPlace | undefined)[];
}

export interface Connections {
  /** Back to front. */
  readonly objects: readonly ConnectedObject[];
  /** Where the line is attached. */
  readonly start?: AttachedEnd;
  readonly end?: AttachedEnd;
}

/** How a line runs between other ends; one that isn't named is free. */
export interface LedLine {
  readonly frame: ObjectFrame;
  readonly form: Pick<FormatChange, 'autoShapeType' | 'shapeAdjustments'>;
  readonly start?: AttachedEnd;
  readonly end?: AttachedEnd;
}

export type StackMove = 'front' | 'forward' | 'backward' | 'back';

/** What objects are aligned to, unless to each other. */
export interface ObjectRoom extends Box {
  /** Such as "Align to Slide". */
  readonly label: string;
}

/** Every `name` is that of an undo step. */
export interface ObjectEditor {
  readonly readOnly: boolean;
  readonly room: ObjectRoom;
  /** All of the page, where the room is less. */
  readonly page?: ObjectRoom | undefined;
  readonly colors: ColorsBySlot;
  /** All of the slide, page or sheet in front, members of groups and hidden ones among them, back to front. */
  objects(): readonly DrawnObject[];
  /** Hidden objects that have no place here, and so aren't among the others. */
  hidden?(): readonly DrawnObject[];
  selected(): readonly DrawnObject[];
  select(ids: readonly string[]): void;
  /** Steps with the same `joins` become one. */
  place(name: string, moves: Moves, joins?: string): void;
  /** Has a line run elsewhere. */
  lead?(name: string, line: DrawnObject, to: LedLine): void;
  /** Where the ends of a line can be attached; without it, lines are free. */
  connections?(line: string): Promise<Connections>;
  /** Has a single object stay aligned, where the document can say so; answers whether it does. */
  alignForGood?(name: string, side: Side, isToPage?: boolean): boolean;
  order(name: string, move: StackMove): void;
  /** What the change doesn't name stays. */
  format(name: string, ids: readonly string[], change: FormatChange): void;
  /** Another frame around a picture, and what that leaves out of it, as one step. */
  cropTo?(object: DrawnObject, frame: ObjectFrame, crop: RelativeRect): void;
  /** What a picture shows, as the document stores it; nothing for what can't be read. */
  picture?(id: string): Promise<Blob | undefined>;
  /** Those of the whole document. */
  readonly pictures?: DocumentPictures | undefined;
  remove(): void;
  /** Opens the text of what is chosen within the selected object; `typed` takes its place. Whether there is one. */
  type?(typed?: string): boolean;
  duplicate?(): void;
  group?(): void | Promise<void>;
  ungroup?(): void | Promise<void>;
  /** Takes keys for what lies within a selected object, such as the elements of a chart. */
  key?(event: Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>): boolean;
  /** The text of the selected objects, where they can hold any. */
  readonly letters?: LetterPaint | undefined;
  /** What the format pane is called where it is about more than a shape. */
  formatName?(): string | undefined;
  /** What the format pane has for the selected objects beside what all have. */
  ownSections?(): readonly FormatSection[];
  /** The same for what stands at its end. */
  lastSections?(): readonly FormatSection[];
  /** Something that commands show has changed, though no object did. */
  changed(): void;
}

/** What those ask who only fill objects. */
export type FillEditor = Pick<ObjectEditor, 'colors' | 'objects' | 'selected' | 'format'>;
