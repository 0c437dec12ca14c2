// How the person types formulas.
import type { MathSyntax } from '#math/input/new-equation.ts';

const setting = 'equations.syntax';

export const mathSyntax = (): MathSyntax => (localStorage.getItem(setting) === 'latex' ? 'latex' : 'linear');

export const chooseSyntax = (syntax: MathSyntax): void => localStorage.setItem(setting, syntax);
