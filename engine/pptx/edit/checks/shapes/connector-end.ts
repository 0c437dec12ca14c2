// Checks where connectors of operations are attached.
import { checkFields } from '#core/checks/list-checks.ts';
import { isRecord, must } from '#core/checks/value-checks.ts';

/** Where an end of a connector is attached. */
export function validateConnectorConnection(
  errors: string[],
  value: unknown,
  path: string,
  created: ReadonlySet<string>,
): void {
  // An end that is absent or null names no shape and passes without further checks.
  if (value === undefined || value === null) return;
  if (!isRecord(value)) {
    errors.push(`${path} must be an object or null`);
    return;
  }
  // The id must be text: '12' passes, the number 12 doesn't. Other names pass only if they are in
  // `created`. A site may be 0 and must fit in 32 unsigned bits.
  checkFields(errors, value, path, {
    shapeId: must(
      id => typeof id === 'string' && (/^\d+$/.test(id) || created.has(id)),
      "must be a shape's numeric id, or one an earlier operation creates",
    ),
    site: must(
      site => Number.isSafeInteger(site) && Number(site) >= 0 && Number(site) <= 0xffff_ffff,
      'must be a non-negative integer',
    ),
  });
}
