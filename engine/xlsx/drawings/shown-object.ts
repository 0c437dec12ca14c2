// What is drawn over the cells of a sheet, and what it is drawn with.
import type { DrawnObject } from '#objects/placed/placed-drawing.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { KeptCharts } from './kept-charts.ts';

export interface ObjectsOptions {
  readonly geometry: SheetGeometry;
  /** Points for one unit of the geometry. */
  readonly pointsPerUnit: number;
  readonly measure: TextMeasurer;
  readonly locale?: string;
  /** Those of an earlier version with the same package, geometry and options. */
  readonly charts?: KeptCharts;
  readonly diagnose?: (message: string) => void;
  /** Photos are named in the primitives, and whoever shows or hands them on looks them up. */
  readonly namesPhotos?: boolean;
  /** What isn't to be printed stays away. */
  readonly onPaper?: boolean;
  /** The first line that each list box shows, where somebody scrolled it; by the numbers of their shapes. */
  readonly lists?: ReadonlyMap<string, number>;
}

/** An object where it stands, and what it shows; those of the sheet's drawing also tell their anchor. */
export type ShownObject = Pick<DrawnObject, 'box' | 'primitives'> & Partial<Pick<DrawnObject, 'anchor'>>;
