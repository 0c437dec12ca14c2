// What new text, lists, lines and pictures are to be, for commands and for readers of other formats.

export type Alignment = 'left' | 'center' | 'right' | 'both';

export interface ListLevel {
  readonly format: string;
  /** `%1` stands for the number of the first level. */
  readonly text: string;
  readonly font?: string;
  /** What it counts from; 1 without it. */
  readonly start?: number;
  /** Where its text begins, and how far the number stands before it (or behind, below 0), in points. */
  readonly left?: number;
  readonly hanging?: number;
  readonly align?: 'left' | 'center' | 'right';
  /** What stands between number and text: a tab without it. */
  readonly behind?: 'space' | 'nothing';
  /** The paragraph style that stands on this level, by its id. */
  readonly style?: string;
  /** The number of a stored picture that stands for the text. */
  readonly picture?: string;
}

export interface NewPicture {
  readonly bytes: Uint8Array;
  /** Of a kind that all programs show: PNG, JPEG, GIF, BMP. */
  readonly type: string;
  /** Its own size in points. */
  readonly width: number;
  readonly height: number;
  readonly altText?: string;
  /** The drawing that the picture was made from, for programs that show it sharp in any size. */
  readonly vector?: Uint8Array;
}

export interface BorderSpec {
  /** Such as `single`, `double`, `dashed`; `none` hides what a style would draw. */
  readonly style: string;
  /** In eighths of a point. */
  readonly sz: number;
  /** Six hexadecimal digits, `auto`, or as `storedColor` takes it. */
  readonly color: string;
}
