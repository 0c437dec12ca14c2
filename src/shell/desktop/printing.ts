// Printers of the desktop, by the print system's own commands.
import type { PrintOptions } from '#shell/shell.ts';
import { runProgram } from './run-program.ts';

export async function printers(): Promise<readonly { readonly name: string; readonly isDefault: boolean }[]> {
  // Without printers both commands fail; that is no error of ours.
  const names = await runProgram('lpstat', ['-e']).catch(() => '');
  const preferred = await runProgram('lpstat', ['-d']).catch(() => '');
  const standard = /:\s*(\S+)\s*$/.exec(preferred)?.[1];
  return names
    .split('\n')
    .filter(Boolean)
    .map(name => ({ name, isDefault: name === standard }));
}

/** Fails with the print system's own reason. */
export async function print(pdfFile: string, options: PrintOptions): Promise<void> {
  await runProgram('lp', printArguments(pdfFile, options));
}

const sides = { simplex: 'one-sided', longEdge: 'two-sided-long-edge', shortEdge: 'two-sided-short-edge' };

export function printArguments(pdfFile: string, options: PrintOptions): string[] {
  const { printer, copies, collate, color, duplex, title } = options;
  return [
    ...(printer ? ['-d', printer] : []),
    ...(copies ? ['-n', String(copies)] : []),
    ...(title ? ['-t', title] : []),
    ...(collate === undefined ? [] : ['-o', `Collate=${collate ? 'True' : 'False'}`]),
    ...(color === undefined ? [] : ['-o', `print-color-mode=${color ? 'color' : 'monochrome'}`]),
    ...(duplex ? ['-o', `sides=${sides[duplex]}`] : []),
    '--',
    pdfFile,
  ];
}
