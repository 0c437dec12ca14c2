// Fields that show what their instruction says: no result is stored of them, and each counts as one character.
import { fieldEquation } from './equation-field.ts';
import { isOverstruck } from './overstruck.ts';

/** Whether such an instruction draws something. */
export const isDrawnByCode = (code: string): boolean =>
  isOverstruck(code) || buttonText(code) !== undefined || fieldEquation(code) !== undefined;

/** The text that asks for a click, as templates have it: `MACROBUTTON NoMacro [Type your name]`. */
export const buttonText = (code: string): string | undefined =>
  /^\s*(?:macro|goto)button\s+(?:"[^"]*"|\S+)\s+(\S.*?)\s*$/is.exec(code)?.[1];
