// What both kinds of metafile draw with: pens, brushes, fonts, and the settings that name them.
import type { Raster } from './png.ts';

export interface Pen {
  readonly style: number;
  readonly width: number;
  readonly color: string;
}

export interface Brush {
  readonly style: 'solid' | 'none' | 'hatch' | 'picture';
  readonly color: string;
  /** The direction of its lines. */
  readonly hatch?: number;
  /** Laid over the area again and again; one of two colors takes those of the text and its background. */
  readonly tile?: { readonly raster: Raster; readonly isPlain: boolean };
}

export interface GdiFont {
  readonly height: number;
  /** The height of a whole line rather than of its letters. */
  readonly cellHeight: boolean;
  readonly weight: number;
  readonly italic: boolean;
  readonly underline: boolean;
  readonly strikeout: boolean;
  /** Tenths of a degree, counterclockwise. */
  readonly escapement: number;
  readonly name: string;
  readonly charset: number;
}

export type GdiObject =
  | ({ readonly type: 'pen' } & Pen)
  | ({ readonly type: 'brush' } & Brush)
  | ({ readonly type: 'font' } & GdiFont);

export const noPen = 5;

/** The settings that a metafile saves and restores together. */
export interface DeviceContext {
  readonly pen: Pen;
  readonly brush: Brush;
  readonly font: GdiFont;
  readonly textColor: string;
  readonly backColor: string;
  readonly isOpaque: boolean;
  readonly textAlign: number;
  readonly fillRule: 'evenodd' | 'nonzero';
  /** The id of the clip path in force. */
  readonly clip?: string;
}

export const firstContext: DeviceContext = {
  pen: { style: 0, width: 1, color: '#000000' },
  brush: { style: 'solid', color: '#ffffff' },
  font: {
    height: 12,
    cellHeight: false,
    weight: 400,
    italic: false,
    underline: false,
    strikeout: false,
    escapement: 0,
    name: 'Arial',
    charset: 0,
  },
  textColor: '#000000',
  backColor: '#ffffff',
  isOpaque: false,
  textAlign: 0,
  fillRule: 'evenodd',
};

/** Of a brush's stored style: one color, nothing, or lines. */
export const brushStyle = (style: number): Brush['style'] =>
  style === 1 ? 'none' : style === 2 ? 'hatch' : 'solid';

export const pictureBrush = (raster: Raster, isPlain: boolean): GdiObject => ({
  type: 'brush',
  style: 'picture',
  color: '#000000',
  tile: { raster, isPlain },
});

/** Metafiles store colors from red up. */
export const colorRef = (view: DataView, at: number): string =>
  `#${[0, 1, 2]
    .map(byte =>
      view
        .getUint8(at + byte)
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')}`;

const solid = (color: string): GdiObject => ({ type: 'brush', style: 'solid', color });
const line = (color: string): GdiObject => ({ type: 'pen', style: 0, width: 1, color });

/** Objects that every device has; fonts and palettes among them change nothing. */
export const stockObject = (index: number): GdiObject | undefined =>
  [
    solid('#ffffff'),
    solid('#c0c0c0'),
    solid('#808080'),
    solid('#404040'),
    solid('#000000'),
    { type: 'brush', style: 'none', color: 'none' } as const,
    line('#ffffff'),
    line('#000000'),
    { type: 'pen', style: noPen, width: 0, color: 'none' } as const,
  ][index];
