// What a person asks of a drawing’s frame, however the drawing is stored.

export interface DrawingSize {
  /** In points, before it is turned. */
  readonly width: number;
  readonly height: number;
}

export interface DrawingTurn {
  /** Degrees, clockwise. */
  readonly rotation?: number;
  readonly flipH?: boolean;
  readonly flipV?: boolean;
}

export type DrawingAlign = 'left' | 'center' | 'right' | 'top' | 'middle' | 'bottom';

export type TextWrap = 'inline' | 'square' | 'tight' | 'through' | 'topAndBottom' | 'behind' | 'front';
