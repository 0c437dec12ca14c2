// The functions that are part of the formula language: they choose which arguments are read, or ask where they are.
import type { BuiltIn } from '#xlsx/formula/evaluate/context.ts';
import type { LanguageFunction } from '#xlsx/functions/language-functions.ts';
import { bindingFunctions } from './bindings.ts';
import { controlFunctions } from './control.ts';
import { indexFunction } from './index-function.ts';
import { informationFunctions } from './information.ts';
import { lookUps } from './look-ups.ts';
import { indirect, offset } from './moved-references.ts';
import { positionFunctions } from './positions.ts';
import { readyArguments } from './ready-arguments.ts';
import { aggregateFunctions } from './subtotal.ts';
import { trimRange } from './trim-range.ts';

/** Each function of the language has to be here; others may have a quicker road than their own body. */
const bodies: Readonly<Record<LanguageFunction, BuiltIn>> = {
  ...controlFunctions,
  ...positionFunctions,
  ...bindingFunctions,
  ...aggregateFunctions,
  ...informationFunctions,
  ...readyArguments,
  ...lookUps,
  INDEX: indexFunction,
  INDIRECT: indirect,
  OFFSET: offset,
  TRIMRANGE: trimRange,
};

/** By name in capitals, without prefixes of storage. */
export const builtIns: ReadonlyMap<string, BuiltIn> = new Map(Object.entries(bodies));
