// The fill and the line of one shape or picture in a plain color.
import type { DrawingPlace } from '#docx/edit/objects/find-drawing.ts';
import { formatObjects } from '#docx/edit/objects/format/format-objects.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';

/** `#` and six hexadecimal digits, or `none`. */
export const fillShape = (place: DrawingPlace, color: string): WordCommand =>
  formatObjects([place], { fill: color === 'none' ? { type: 'none' } : { type: 'solid', color } });

export interface LineChange {
  readonly color?: string;
  /** In points. */
  readonly width?: number;
}

export const outlineShape = (place: DrawingPlace, { color, width }: LineChange): WordCommand =>
  formatObjects([place], {
    outline: {
      ...(color === 'none' ? { none: true } : color !== undefined && { color }),
      ...(width !== undefined && { widthPt: width }),
    },
  });
