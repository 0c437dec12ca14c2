// All worksheet functions by name. A family of functions is a table in a file of its own and joins here.
import type { FunctionSpec, FunctionTable } from './contract.ts';
import { truthFunctions } from './logic/truth.ts';
import { sumFunctions } from './math/sums.ts';
import { textFormatFunctions } from './text/text-function.ts';

const families: readonly FunctionTable[] = [sumFunctions, truthFunctions, textFormatFunctions];

const all = new Map<string, FunctionSpec>(families.flatMap(family => Object.entries(family)));

/** The function of that name (in capitals, without prefixes of storage), or nothing. */
export function lookup(name: string): FunctionSpec | undefined {
  return all.get(name);
}

/** The names of all functions, for completion and help. */
export function functionNames(): readonly string[] {
  return [...all.keys()].sort();
}
