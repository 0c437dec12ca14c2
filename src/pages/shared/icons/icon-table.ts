// The icons that commands and components name. The build fills this table with every icon that a source of the
// pages names in quotes (`tools/build-icons.ts`); nothing is added here by hand.

/** The width of its square, and its paths. */
export type IconDrawing = readonly [size: number, ...paths: string[]];

export type IconDrawings = readonly [small: IconDrawing, large: IconDrawing];

export const icons: Readonly<Record<string, IconDrawings | undefined>> = {};
