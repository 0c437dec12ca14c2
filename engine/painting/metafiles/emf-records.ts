// The records of an Enhanced Metafile: their types, by what they do, and the numbers in them.
import type { Point } from './gdi-drawing.ts';

export const record = {
  header: 1,
  curves: 2,
  polygon: 3,
  polyline: 4,
  curvesTo: 5,
  linesTo: 6,
  polylines: 7,
  polygons: 8,
  windowExtent: 9,
  windowOrigin: 10,
  viewportExtent: 11,
  viewportOrigin: 12,
  end: 14,
  mapMode: 17,
  backgroundMode: 18,
  fillMode: 19,
  textAlign: 22,
  textColor: 24,
  backgroundColor: 25,
  moveTo: 27,
  excludeClip: 29,
  intersectClip: 30,
  saveContext: 33,
  restoreContext: 34,
  worldTransform: 35,
  changeWorldTransform: 36,
  selectObject: 37,
  createPen: 38,
  createBrush: 39,
  deleteObject: 40,
  ellipse: 42,
  rectangle: 43,
  roundRectangle: 44,
  arc: 45,
  chord: 46,
  pie: 47,
  lineTo: 54,
  beginPath: 59,
  endPath: 60,
  closeFigure: 61,
  fillPath: 62,
  strokeAndFillPath: 63,
  strokePath: 64,
  clipToPath: 67,
  comment: 70,
  clipToRegion: 75,
  copyBitmap: 76,
  stretchBitmap: 77,
  stretchPicture: 81,
  createFont: 82,
  narrowText: 83,
  text: 84,
  createPlainBrush: 93,
  createPictureBrush: 94,
  createStyledPen: 95,
  blendBitmap: 114,
} as const;

/** Lines and curves come a second time with short points, so many types later. */
const [firstShort, lastShort, distance] = [85, 91, 83];

/** The type with long points that draws the same; any other type is its own. */
export const fromShortPoints = (type: number): number =>
  type >= firstShort && type <= lastShort ? type - distance : type;

export const longAt = (view: DataView, at: number): number => view.getInt32(at, true);
export const pointAt = (view: DataView, at: number): Point => [longAt(view, at), longAt(view, at + 4)];
