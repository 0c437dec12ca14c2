// Names of called functions, which files write with prefixes that nobody types.
import { functionRecords } from '#xlsx/functions/registry.ts';

/** A called function's name in capitals, without the prefixes of storage. */
export function normalizeFunctionName(name: string): string {
  return name.replace(/^(?:_xlfn\.|_xlws\.)+/i, '').toUpperCase();
}

/** Whether a function calls another one that an argument names, such as BYROW. */
export const takesFunctions = (name: string): boolean =>
  /^(?:BYROW|BYCOL|MAP|REDUCE|SCAN|MAKEARRAY|GROUPBY|PIVOTBY)$/.test(normalizeFunctionName(name));

/** The name as files write it. */
export function storedFunctionName(name: string): string {
  if (/^_xl/i.test(name)) return name;
  const plain = normalizeFunctionName(name);
  const prefix = functionRecords.get(plain)?.stored;
  return prefix ? prefix + plain : name;
}
