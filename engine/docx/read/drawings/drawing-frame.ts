// Where a drawing stands and what is said of it as a whole.
import type { DrawingImage, Placement } from '#docx/model/drawing.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';

/** What all that a drawing consists of has in common. */
export interface DrawingFrame extends Placement {
  readonly source: SourceRef;
  readonly anchorParagraph: SourceRef;
  readonly inline: boolean;
  readonly behindText: boolean;
  readonly width: number;
  readonly height: number;
  readonly rotation?: number;
  readonly flipH?: boolean;
  readonly flipV?: boolean;
  readonly title?: string;
  readonly description?: string;
  readonly hyperlink?: DrawingImage['hyperlink'];
  readonly effect?: DrawingImage['effect'];
}
