// What the usual table styles draw: lines, fills and letters of the whole table and of its special rows and columns.

/**
 * `own` is the style's color, black or an accent; others are slots of the theme. A tint stands behind `+`, a shade
 * behind `-`.
 */
type Ink = string;

/** Sides and the color of their lines, or that there are none; then the width in eighths of a point. */
export type LineLook = readonly [sides: string, color: Ink | null, size?: number, style?: 'double'];

/**
 * What one part of a table looks like. Whatever is left out stays as the parts beneath it have it,
 * so a part names only its differences from the whole table.
 */
export interface PartLook {
  /**
   * One choice only, so heading letters can't be asked to be bold as well.
   */
  readonly letters?: 'bold' | 'capitals' | 'italic' | 'heading';
  /**
   * `List Table 5 Dark` sets it for the whole table alone; its bold header row has none and so
   * keeps the letters in `background1` on the dark ground.
   */
  readonly ink?: Ink;
  /**
   * Set for first columns only, in `apart` and `headed`, whose words then end next to the cells
   * they belong to.
   */
  readonly isRight?: boolean;
  /**
   * Leaving it out differs from `background1`: without a fill, the ground of the band or the whole
   * table shows through, while `background1` covers it.
   */
  readonly fill?: Ink;
  /**
   * Each entry has its own color and width, and sides that no entry names keep their lines. A
   * color of null takes away a line that the whole table or another part would draw there.
   */
  readonly lines?: readonly LineLook[];
}

/**
 * There is no `band2Horz`: every other row shows the look of the whole table. In `Grid Table 5
 * Dark`, rows of `own+66` so alternate with the `own+33` of the whole.
 */
type PartName =
  | 'firstRow'
  | 'lastRow'
  | 'firstCol'
  | 'lastCol'
  | 'band1Vert'
  | 'band2Vert'
  | 'band1Horz'
  | 'neCell'
  | 'nwCell'
  | 'seCell'
  | 'swCell';

/**
 * Either half may be missing. `Table Grid` has only lines for the whole, and `Plain Table 4` only
 * parts, so it draws no lines at all.
 */
export interface TableParts {
  readonly whole?: PartLook;
  readonly parts?: Readonly<Partial<Record<PartName, PartLook>>>;
}

/**
 * Names of sides with spaces between them, as the first place of a `LineLook` takes them, so they
 * can be joined into longer lists.
 */
const around = 'top left bottom right';
/**
 * The lines between cells, across and down. For a single row or column they are those between its
 * own cells.
 */
const inside = 'insideH insideV';
const all = `${around} ${inside}`;
/**
 * A slot of the theme rather than a fixed white, so grounds and light letters follow the
 * document's theme. With a shade behind it, as in `background1-BF`, it also gives the light grays
 * of the plain tables.
 */
const paper = 'background1';

const bold: PartLook = { letters: 'bold' };
/**
 * Has to be spread first, since parts named after it replace these. They replace them whole: a
 * `firstRow` with lines of its own must say bold again, which is why those start from `bold`.
 */
const boldParts = { firstRow: bold, lastRow: bold, firstCol: bold, lastCol: bold };
/**
 * Fills the first band of each direction and leaves the second to the ground beneath.
 * `usualOptions` switches column bands off, so a new table shows only the rows striped.
 */
const bands = (fill: Ink) => ({ band1Vert: { fill }, band1Horz: { fill } });
/**
 * Returns a copy, so looks shared between styles, such as `bold`, stay as they are. The lines
 * given here take the place of any in `look` and aren't added to them.
 */
const lined = (look: PartLook, ...lines: readonly LineLook[]): PartLook => ({ ...look, lines });

/** Rows and columns at the edges stand outside the grid, on paper of their own. */
const apart: TableParts['parts'] = {
  firstRow: lined({ letters: 'bold', fill: paper }, [`top left right ${inside}`, null]),
  lastRow: lined({ letters: 'bold', fill: paper }, [`left bottom right ${inside}`, null]),
  firstCol: lined({ letters: 'italic', isRight: true, fill: paper }, [`top left bottom ${inside}`, null]),
  lastCol: lined({ letters: 'italic', fill: paper }, [`top bottom right ${inside}`, null]),
  ...bands('own+33'),
  neCell: { lines: [['bottom', 'own+99']] },
  nwCell: { lines: [['bottom', 'own+99']] },
  seCell: { lines: [['top', 'own+99']] },
  swCell: { lines: [['top', 'own+99']] },
};

/** Headings in the font of the theme's, with a line towards the cells. */
const headed = (line: Ink, band: Ink): TableParts['parts'] => {
  // The ground is needed because bands run below the headings too: without it, the first column
  // would be striped along with its rows.
  const heading: PartLook = { letters: 'heading', fill: paper };
  // A corner cell belongs to a row and a column of headings and would get the lines of both. The
  // corners drop the upright one: `nwCell` keeps the bottom line of `firstRow` but loses the right
  // one of `firstCol`, so that line starts only beside the cells.
  return {
    firstRow: lined(heading, ['bottom', line]),
    lastRow: lined(heading, ['top', line]),
    firstCol: lined({ ...heading, isRight: true }, ['right', line]),
    lastCol: lined(heading, ['left', line]),
    ...bands(band),
    neCell: { lines: [['left', null]] },
    nwCell: { lines: [['right', null]] },
    seCell: { lines: [['left', null]] },
    swCell: { lines: [['right', null]] },
  };
};

/**
 * For headings on a ground of the style's own color. It brings no fill itself, so each use adds
 * `own`.
 */
const white: PartLook = { letters: 'bold', ink: paper };
/**
 * A tint of the theme's text color, used for the lines of the plain tables 2, 3 and 5, which have
 * no accent to draw with.
 */
const gray = 'text1+80';
const capitals: PartLook = { letters: 'capitals' };

/** By the name of the style, without its accent. */
export const tableParts: Readonly<Record<string, TableParts>> = {
  'Table Grid': { whole: { lines: [[all, 'auto']] } },
  'Grid Table Light': { whole: { lines: [[all, `${paper}-BF`]] } },
  'Plain Table 1': {
    whole: { lines: [[all, `${paper}-BF`]] },
    parts: {
      ...boldParts,
      lastRow: lined(bold, ['top', `${paper}-BF`, 4, 'double']),
      ...bands(`${paper}-F2`),
    },
  },
  'Plain Table 2': {
    whole: { lines: [['top bottom', gray]] },
    parts: {
      ...boldParts,
      firstRow: lined(bold, ['bottom', gray]),
      lastRow: lined(bold, ['top', gray]),
      band1Vert: { lines: [['left right', gray]] },
      band2Vert: { lines: [['left right', gray]] },
      band1Horz: { lines: [['top bottom', gray]] },
    },
  },
  'Plain Table 3': {
    parts: {
      firstRow: lined(capitals, ['bottom', gray]),
      lastRow: lined(capitals, ['top', null]),
      firstCol: lined(capitals, ['right', gray]),
      lastCol: lined(capitals, ['left', null]),
      ...bands(`${paper}-F2`),
      neCell: { lines: [['left', null]] },
      nwCell: { lines: [['right', null]] },
    },
  },
  'Plain Table 4': { parts: { ...boldParts, ...bands(`${paper}-F2`) } },
  'Plain Table 5': { parts: headed(gray, `${paper}-F2`) },
  'Grid Table 1 Light': {
    whole: { lines: [[all, 'own+66']] },
    parts: {
      ...boldParts,
      firstRow: lined(bold, ['bottom', 'own+99', 12]),
      lastRow: lined(bold, ['top', 'own+99', 2, 'double']),
    },
  },
  'Grid Table 2': {
    whole: { lines: [[`top bottom ${inside}`, 'own+99', 2]] },
    parts: {
      ...boldParts,
      firstRow: lined({ ...bold, fill: paper }, [`top ${inside}`, null], ['bottom', 'own+99', 12]),
      lastRow: lined({ ...bold, fill: paper }, ['top', 'own+99', 2, 'double'], [`bottom ${inside}`, null]),
      ...bands('own+33'),
    },
  },
  'Grid Table 3': { whole: { lines: [[all, 'own+99']] }, parts: apart },
  'Grid Table 4': {
    whole: { lines: [[all, 'own+99']] },
    parts: {
      ...boldParts,
      firstRow: lined({ ...white, fill: 'own' }, [around, 'own'], [inside, null]),
      lastRow: lined(bold, ['top', 'own', 4, 'double']),
      ...bands('own+33'),
    },
  },
  'Grid Table 5 Dark': {
    whole: { fill: 'own+33', lines: [[all, paper]] },
    parts: {
      firstRow: lined({ ...white, fill: 'own' }, ['top left right', paper], [inside, null]),
      lastRow: lined({ ...white, fill: 'own' }, ['left bottom right', paper], [inside, null]),
      firstCol: lined({ ...white, fill: 'own' }, ['top left bottom', paper], ['insideV', null]),
      lastCol: lined({ ...white, fill: 'own' }, ['top bottom right', paper], ['insideV', null]),
      ...bands('own+66'),
    },
  },
  'Grid Table 6 Colorful': {
    whole: { ink: 'own-BF', lines: [[all, 'own+99']] },
    parts: {
      ...boldParts,
      firstRow: lined(bold, ['bottom', 'own+99', 12]),
      lastRow: lined(bold, ['top', 'own+99', 4, 'double']),
      ...bands('own+33'),
    },
  },
  'Grid Table 7 Colorful': { whole: { ink: 'own-BF', lines: [[all, 'own+99']] }, parts: apart },
  'List Table 1 Light': {
    parts: {
      ...boldParts,
      firstRow: lined(bold, ['bottom', 'own+99']),
      lastRow: lined(bold, ['top', 'own+99']),
      ...bands('own+33'),
    },
  },
  'List Table 2': {
    whole: { lines: [['top bottom insideH', 'own+99']] },
    parts: { ...boldParts, ...bands('own+33') },
  },
  'List Table 3': {
    whole: { lines: [[around, 'own']] },
    parts: {
      firstRow: { ...white, fill: 'own' },
      lastRow: lined({ ...bold, fill: paper }, ['top', 'own', 4, 'double']),
      firstCol: lined({ ...bold, fill: paper }, ['right', null]),
      lastCol: lined({ ...bold, fill: paper }, ['left', null]),
      band1Vert: { lines: [['left right', 'own']] },
      band1Horz: {
        lines: [
          ['top bottom', 'own'],
          ['insideH', null],
        ],
      },
      neCell: { lines: [['left bottom', null]] },
      nwCell: { lines: [['bottom right', null]] },
      seCell: {
        lines: [
          ['top', 'own', 4, 'double'],
          ['left', null],
        ],
      },
      swCell: {
        lines: [
          ['top', 'own', 4, 'double'],
          ['right', null],
        ],
      },
    },
  },
  'List Table 4': {
    whole: { lines: [[`${around} insideH`, 'own+99']] },
    parts: {
      ...boldParts,
      firstRow: lined({ ...white, fill: 'own' }, [around, 'own'], ['insideH', null]),
      lastRow: lined(bold, ['top', 'own+99', 4, 'double']),
      ...bands('own+33'),
    },
  },
  'List Table 5 Dark': {
    whole: { ink: paper, fill: 'own', lines: [[around, 'own', 24]] },
    parts: {
      firstRow: lined(bold, ['bottom', paper, 18]),
      lastRow: lined(bold, ['top', paper]),
      firstCol: lined(bold, ['right', paper]),
      lastCol: lined(bold, ['left', paper]),
      band1Vert: { lines: [['left right', paper]] },
      band2Vert: { lines: [['left right', paper]] },
      band1Horz: { lines: [['top bottom', paper]] },
      neCell: { lines: [['left', null]] },
      nwCell: { lines: [['right', null]] },
      seCell: { lines: [['top left', null]] },
      swCell: { lines: [['top right', null]] },
    },
  },
  'List Table 6 Colorful': {
    whole: { ink: 'own-BF', lines: [['top bottom', 'own']] },
    parts: {
      ...boldParts,
      firstRow: lined(bold, ['bottom', 'own']),
      lastRow: lined(bold, ['top', 'own', 4, 'double']),
      ...bands('own+33'),
    },
  },
  'List Table 7 Colorful': { whole: { ink: 'own-BF' }, parts: headed('own', 'own+33') },
};
