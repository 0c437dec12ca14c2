// Names of a workbook that call functions which only macro sheets and names may call.
import type { OfficePackage } from '#core/package/office-package.ts';
import { child, children, textContent } from '#core/xml/node.ts';

const macroCall =
  /\b(?:GET\.[A-Z.]+|EVALUATE|FILES|DIRECTORY|DOCUMENTS|WINDOWS|NAMES|LINKS|REFTEXT|TEXTREF|EXEC|CALL|CALLER|RUN)\s*\(/i;

export const callsMacros = (formula: string): boolean =>
  macroCall.test(formula.replace(/"(?:[^"]|"")*"/g, ''));

/** Whether a name calls such a function; no sheet is read for it. */
export function hasMacroNames(source: OfficePackage): boolean {
  const part = source.related('', 'officeDocument');
  if (!part || !source.has(part)) return false;
  const names = children(child(source.xml(part), 'definedNames'), 'definedName');
  return names.some(name => callsMacros(textContent(name)));
}
