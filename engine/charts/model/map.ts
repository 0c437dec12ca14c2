// How a chart of regions shows them.

export const mapProjections = ['automatic', 'mercator', 'miller', 'robinson', 'albers'] as const;
export type MapProjection = (typeof mapProjections)[number];

/** What it shows besides the regions that have data. */
export const mapAreas = ['automatic', 'dataOnly', 'countryRegion', 'world'] as const;
export type MapArea = (typeof mapAreas)[number];

export const regionNames = ['none', 'bestFitOnly', 'showAll'] as const;
export type RegionNames = (typeof regionNames)[number];

/** A color, and the number that has it: as such, as a share of the way from the least to the largest, or one of both. */
export interface MapColor {
  readonly color?: string;
  readonly at?: { readonly number: number } | { readonly share: number };
}

export interface MapForm {
  readonly projection: MapProjection;
  readonly area: MapArea;
  readonly names: RegionNames;
  /** From the least number to the largest: two, or three. */
  readonly colors: readonly MapColor[];
  /** Regions are colored by texts, one for each of them, not by numbers. */
  readonly groups?: readonly string[];
  /** Those of the regions' outlines that the file brought along, packed as it holds them. */
  readonly outlines?: string;
  /** Names of its regions in that file, one for each point. */
  readonly ids?: readonly string[];
  /** In which regions may be named besides English. */
  readonly language?: string;
}

/** The texts by which regions are colored: each once, in the order in which regions have them. */
export const groupsOf = ({ groups = [] }: MapForm): readonly string[] => [...new Set(groups.filter(Boolean))];
