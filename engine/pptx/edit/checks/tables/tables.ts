// Checks what operations say about tables.
import { listOf, positiveNumbers, record, stringMatrix } from '#core/checks/list-checks.ts';
import {
  booleanOrNull,
  type Check,
  isNumber,
  isRecord,
  must,
  nonNegativeOrNull,
  numberOrNull,
  oneOf,
  optional,
  optionalBoolean,
  orNull,
  requireNonNegativeInteger,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { dashStyle, fill } from '#shapes/format/paint-checks.ts';

const finite = must(isNumber, 'must be a finite number');
/**
 * The second test looks at numbers only, so a value gets one message at most: 'x' fails as not
 * finite, 0 and -3 fail as not positive, and 0.5 passes.
 */
const positive: Check = (errors, value, path) => {
  finite(errors, value, path);
  if (isNumber(value) && value <= 0) errors.push(`${path} must be a positive finite number`);
};

/**
 * The look of one cell, where each field may be null by itself. The colour is six hex digits
 * without a leading #, as in 1F4E79.
 */
const excelCell = orNull(
  record(
    {
      sizePt: orNull(
        must(
          value => isNumber(value) && value >= 1 && value <= 4000,
          'must be a font size from 1 to 4000 points or null',
        ),
      ),
      fontName: stringOrNull,
      color: orNull(
        must(value => /^[0-9A-Fa-f]{6}$/.test(String(value)), 'must be an RRGGBB hex colour or null'),
      ),
      bold: booleanOrNull,
      italic: booleanOrNull,
      align: orNull(oneOf('left', 'center', 'right')),
    },
    'must be an object or null',
  ),
);

/**
 * Rows may differ in length, and an empty array passes, since `every` holds for no entries.
 */
const isMatrix = (value: unknown) => Array.isArray(value) && value.every(Array.isArray);
/**
 * The outer form is tested first, so a value that isn't made of rows gives one error for the
 * whole; only then does each cell report under its own path.
 */
const excelCells: Check = orNull((errors, value, path) => {
  if (!isMatrix(value)) errors.push(`${path} must be an array of arrays or null`);
  else listOf(listOf(excelCell))(errors, value, path);
});

/**
 * Starts at 1, unlike `isPlace` below, which lets 0 through. Ids and counts use this one,
 * positions the other.
 */
const isId = (value: unknown) => Number.isSafeInteger(value) && Number(value) > 0;

/**
 * Braces around 36 characters, the length of a GUID with its hyphens; digits may be in either
 * case.
 */
const tableStyleId = orNull(
  must(value => /^\{[0-9A-Fa-f-]{36}\}$/.test(String(value)), 'must be the id of a table style'),
);

/** A new table. */
export const tableInsert = record({
  left: finite,
  top: finite,
  width: positive,
  height: positive,
  name: stringOrNull,
  tableStyleId,
  firstRow: booleanOrNull,
  bandRow: booleanOrNull,
  retiredShapeIds: orNull(
    must(value => Array.isArray(value) && value.every(isId), 'must be an array of positive integers or null'),
  ),
  values: stringMatrix,
  columnWidths: optional(positiveNumbers),
  rowHeights: optional(positiveNumbers),
  excelCells,
});

/** The place of a cell. */
export const cellPosition = { row: requireNonNegativeInteger, column: requireNonNegativeInteger };

/**
 * Shares its test with ids, so an area spans at least one row and one column. The smallest at the
 * table's start is `{ row: 0, column: 0, rows: 1, columns: 1 }`.
 */
const count = must(isId, 'must be a positive integer');

/** A rectangle of cells. */
export const cellArea = record({ ...cellPosition, rows: count, columns: count });

/** The rows or columns of a restructured table. */
export const tableLines = optional(
  listOf(record({ source: must(value => value === null || isPlace(value), 'must be a position or null') })),
);

/**
 * Zero counts, because the first row or column has position 0. `tableLines` lets null through
 * before it asks this.
 */
function isPlace(value: unknown): boolean {
  return Number.isSafeInteger(value) && Number(value) >= 0;
}

/** What a table's style applies to. */
export const tableProperties = record({
  firstRow: optionalBoolean,
  lastRow: optionalBoolean,
  firstCol: optionalBoolean,
  lastCol: optionalBoolean,
  bandRow: optionalBoolean,
  bandCol: optionalBoolean,
  rtl: optionalBoolean,
  tableStyleId,
});

/**
 * The border as a whole may be null, and so may its color and width; a width of 0 passes, a
 * negative one doesn't.
 */
const border = orNull(
  record(
    { color: stringOrNull, widthPt: nonNegativeOrNull, dashStyle, transparency: numberOrNull },
    'must be a table cell border object or null',
  ),
);

/**
 * Every side gives two fields, one for the border and one flag: 'top' becomes `top` and `noneTop`,
 * 'diagDown' becomes `diagDown` and `noneDiagDown`. The six sides thus make twelve fields, and
 * another side needs only its name in the list.
 */
const borders = orNull(
  record(
    {
      ...Object.fromEntries(
        ['top', 'bottom', 'left', 'right', 'diagDown', 'diagUp'].flatMap(side => [
          [side, border],
          [`none${side[0]!.toUpperCase()}${side.slice(1)}`, booleanOrNull],
        ]),
      ),
    },
    'must be a table cell borders object or null',
  ),
);

/**
 * DrawingML's own preset names, compared letter by letter, so 'Circle' is refused.
 */
const bevels = [
  'relaxedInset',
  'circle',
  'slope',
  'cross',
  'angle',
  'softRound',
  'convex',
  'coolSlant',
  'divot',
  'riblet',
  'hardEdge',
  'artDeco',
];
/**
 * The values DrawingML has for the direction of text; 'horz' is the ordinary one.
 */
const directions = ['horz', 'vert', 'vert270', 'wordArtVert', 'eaVert', 'mongolianVert', 'wordArtVertRtl'];
/**
 * Tests only that both are strings. Which rigs and directions exist isn't checked here.
 */
const isLighting = (value: unknown) =>
  isRecord(value) && typeof value.rig === 'string' && typeof value.dir === 'string';

/** The look of a cell. */
export const tableCellStyle = record({
  fill,
  verticalAlign: orNull(oneOf('top', 'middle', 'bottom')),
  textDirection: orNull(oneOf(...directions)),
  marginLeftEmu: numberOrNull,
  marginRightEmu: numberOrNull,
  marginTopEmu: numberOrNull,
  marginBottomEmu: numberOrNull,
  borders,
  anchorCtr: booleanOrNull,
  horizontalOverflow: booleanOrNull,
  bevel: orNull(must(value => bevels.includes(String(value)), 'must be a DrawingML bevel preset or null')),
  bevelWidthPt: nonNegativeOrNull,
  bevelHeightPt: nonNegativeOrNull,
  bevelMaterial: stringOrNull,
  bevelLighting: orNull(must(isLighting, 'must be { rig, dir } strings or null')),
});
