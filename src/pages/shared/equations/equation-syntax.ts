// How the person types formulas.
import type { MathSyntax } from '#math/input/new-equation.ts';
import { decimalSign } from '#pages/shared/settings/lengths.ts';

const setting = 'equations.syntax';

export const mathSyntax = (): MathSyntax => (localStorage.getItem(setting) === 'latex' ? 'latex' : 'linear');

/** How `applyMathEdit` reads what the person types. */
export const typedFormulas = () => ({
  syntax: mathSyntax(),
  decimalComma: decimalSign.state() === ',',
});

export const chooseSyntax = (syntax: MathSyntax): void => localStorage.setItem(setting, syntax);
