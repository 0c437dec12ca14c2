// The text of a shape, a table cell or another body, with all by which it is laid out.
import type { Fill } from '#drawing/model/paint.ts';
import type { SlideTextLine, TextAlign } from '#drawing/model/text.ts';
import type { TextBodyLook } from '#shapes/format/read-text-body.ts';

export interface TextBody extends Partial<TextBodyLook> {
  readonly textLines?: readonly SlideTextLine[];
  readonly textAlign?: TextAlign;

  // What is known of the shape around the text.
  readonly autoShapeType?: string;
  readonly fill?: Fill;
  readonly rotation?: number;
  readonly flipV?: true;
  readonly isPlaceholder?: boolean;
  readonly placeholderType?: string;
  /** Of shapes in a diagram, whose text is fitted anew where the file doesn't say how it was. */
  readonly smartArtShapeModelId?: string;
  /** The margins that shrink with the text. */
  readonly smartArtFontRelative?: Readonly<Partial<Record<'left' | 'top' | 'right' | 'bottom', boolean>>>;
}
