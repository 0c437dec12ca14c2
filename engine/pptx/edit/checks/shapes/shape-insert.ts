// Checks new shapes, also those inside a new group.
import { checkFields, listOf, record, refuseOthers } from '#core/checks/list-checks.ts';
import {
  booleanOrNull,
  type Check,
  isRecord,
  numberRange,
  oneOf,
  optional,
  optionalBoolean,
  orNull,
  requireNonNegativeInteger,
  requireObject,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { chartInsert } from '#pptx/edit/charts/new-chart.ts';
import { tableInsert } from '#pptx/edit/checks/tables/tables.ts';
import { textLines } from '#pptx/edit/checks/text/text-lines.ts';
import { formatChecks } from '#pptx/edit/shapes/update/shape-update.ts';
import { geometryFields } from './geometry.ts';

/**
 * One table serves both calls in `shapeInsert`, so a field added here is checked and accepted at
 * once. Entries further down replace those of the same name from the two spreads. `children` leads
 * back through `groupChild` to `shapeInsert`, which is how groups within groups are checked.
 */
const fields: Readonly<Record<string, Check>> = {
  ...formatChecks,
  ...geometryFields,
  shapeType: optional(oneOf('PLACEHOLDER', 'TEXT_BOX', 'AUTO_SHAPE', 'FREEFORM', 'PICTURE', 'LINE', 'GROUP')),
  placeholder: orNull(
    record({
      type: optional(placeholderType),
      index: optional(requireNonNegativeInteger),
      inheritGeometry: optionalBoolean,
    }),
  ),
  textContent: stringOrNull,
  textLines: orNull(textLines),
  fontName: stringOrNull,
  fontSizePt: numberRange(1, 4000),
  fontBold: booleanOrNull,
  fontItalic: booleanOrNull,
  fontUnderline: booleanOrNull,
  fontColor: stringOrNull,
  lang: stringOrNull,
  imageData: stringOrNull,
  imageContentType: stringOrNull,
  imageFallbackData: stringOrNull,
  imageFit: orNull(oneOf('stretch', 'contain')),
  children: orNull(listOf(groupChild, 'must be an array or null')),
};

/**
 * Has to stay a function declaration: `fields` above uses it while the module loads, when a
 * `const` down here would not be initialized yet. The same goes for `groupChild`.
 */
function placeholderType(errors: string[], value: unknown, path: string): void {
  oneOf(
    'title',
    'ctrTitle',
    'subTitle',
    'body',
    'obj',
    'pic',
    'clipArt',
    'media',
    'tbl',
    'chart',
    'dgm',
    'dt',
    'ftr',
    'sldNum',
  )(errors, value, path);
}

function groupChild(errors: string[], value: unknown, path: string): void {
  if (!isRecord(value)) {
    errors.push(`${path} must be a group child object`);
    return;
  }
  stringOrNull(errors, value.id, `${path}.id`);
  const { shape, table, chart } = value;
  // Null and undefined both count as absent, so `{ shape, table: null }` counts one and goes on,
  // while `{ shape, chart }` counts two and `{}` none. Those get this single error, and their
  // contents aren't checked.
  if ([shape, table, chart].filter(each => each != null).length !== 1) {
    errors.push(`${path} must hold a shape, a table or a chart`);
    return;
  }
  if (shape != null) shapeInsert(errors, shape, `${path}.shape`);
  if (table != null) tableInsert(errors, table, `${path}.table`);
  if (chart != null) chartInsert(errors, chart, `${path}.chart`);
}

/** The record of a new shape. */
export function shapeInsert(errors: string[], value: unknown, path: string): void {
  // This reports a wrong value; the test after it then stops, so that the field checks have a
  // record to read.
  requireObject(errors, value, path);
  if (!isRecord(value)) return;
  checkFields(errors, value, path, fields);
  refuseOthers(errors, value, path, fields);
}
