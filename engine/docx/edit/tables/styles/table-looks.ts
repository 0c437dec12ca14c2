// The table styles that a person can choose from in every document, as other programs call them.
import { tr } from '#types/tr.ts';

export interface TableLook {
  /** As documents know the style. */
  readonly id: string;
  /** The name under which styles are listed everywhere, whatever the language. */
  readonly name: string;
  readonly label: string;
  /** Under what it stands in a gallery. */
  readonly group: string;
  /** What is common to its accents: the key of `tableParts`. */
  readonly family: string;
  /** Its place in lists of styles. */
  readonly rank: number;
  /** An accent of the theme, such as `accent1`; black without one. */
  readonly color?: string;
}

/** The name of each family, its label, and its place in lists of styles. */
type Family = readonly [name: string, label: string, rank: number];

const plain: readonly Family[] = [
  ['Table Grid', tr('Table Grid'), 39],
  ['Grid Table Light', tr('Table Grid Light'), 40],
  ['Plain Table 1', tr('Plain Table 1'), 41],
  ['Plain Table 2', tr('Plain Table 2'), 42],
  ['Plain Table 3', tr('Plain Table 3'), 43],
  ['Plain Table 4', tr('Plain Table 4'), 44],
  ['Plain Table 5', tr('Plain Table 5'), 45],
];

const grids: readonly Family[] = [
  ['Grid Table 1 Light', tr('Grid Table 1 Light'), 46],
  ['Grid Table 2', tr('Grid Table 2'), 47],
  ['Grid Table 3', tr('Grid Table 3'), 48],
  ['Grid Table 4', tr('Grid Table 4'), 49],
  ['Grid Table 5 Dark', tr('Grid Table 5 Dark'), 50],
  ['Grid Table 6 Colorful', tr('Grid Table 6 Colorful'), 51],
  ['Grid Table 7 Colorful', tr('Grid Table 7 Colorful'), 52],
];

const lists: readonly Family[] = [
  ['List Table 1 Light', tr('List Table 1 Light'), 46],
  ['List Table 2', tr('List Table 2'), 47],
  ['List Table 3', tr('List Table 3'), 48],
  ['List Table 4', tr('List Table 4'), 49],
  ['List Table 5 Dark', tr('List Table 5 Dark'), 50],
  ['List Table 6 Colorful', tr('List Table 6 Colorful'), 51],
  ['List Table 7 Colorful', tr('List Table 7 Colorful'), 52],
];

const looks = (group: string, families: readonly Family[], accents: readonly number[]) =>
  families.flatMap(([family, label, rank]) => {
    // The light grid is called one way by its id, and another way by its name.
    const id = family === 'Grid Table Light' ? 'TableGridLight' : family.replaceAll(' ', '');
    const black: TableLook = { id, name: family, label, group, family, rank };
    const colored = accents.map(accent => ({
      ...black,
      id: `${id}-Accent${accent}`,
      name: `${family} Accent ${accent}`,
      label: tr('{style} - Accent {accent}', { style: label, accent }),
      color: `accent${accent}`,
    }));
    return [black, ...colored];
  });

const accents = [1, 2, 3, 4, 5, 6];

export const tableLooks: readonly TableLook[] = [
  ...looks(tr('Plain Tables'), plain, []),
  ...looks(tr('Grid Tables'), grids, accents),
  ...looks(tr('List Tables'), lists, accents),
];
