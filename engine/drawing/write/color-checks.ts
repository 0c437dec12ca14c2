// Checks colors that come from outside.
import { fileNames } from '#core/checks/file-names.ts';
import {
  all,
  type Check,
  named,
  requireString,
  StrictFaults,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { makeColorElement, normalizeSchemeRef } from './color.ts';

const slots = fileNames('SchemeColorVal');
const presets = fileNames('PresetColorVal');

/** Where a model or a script wrote it, the color has to be one that files can hold. */
const knownColor: Check = (errors, value, path) => {
  if (!(errors instanceof StrictFaults) || typeof value !== 'string') return;
  const [, kind = '', name = ''] = /^(theme|scheme|prst):([^|]*)/i.exec(value.trim()) ?? [];
  if (kind.toLowerCase() === 'prst') return named(presets)(errors, name, path);
  const slot = normalizeSchemeRef(name);
  if (kind && !slots.includes(slot)) {
    errors.push(
      `${path} names no color of the theme: there are ${slots.map(each => `theme:${each}`).join(', ')}`,
    );
    return;
  }
  try {
    makeColorElement(value);
  } catch {
    errors.push(`${path} is no color, such as #1F4E79, theme:accent1 or theme:tx1|lumMod=75000`);
  }
};

export const requireColor = all(requireString, knownColor);
export const colorOrNull = all(stringOrNull, knownColor);
