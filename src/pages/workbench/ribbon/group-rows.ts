// How a ribbon group's controls stand: large ones over the whole height, small ones in two rows between them.
import { remembered } from '#core/lists/remembered.ts';
import type { RibbonControl } from '#pages/shared/commands/ribbon.ts';

export type RibbonBlock =
  | { readonly kind: 'large'; readonly control: RibbonControl }
  | { readonly kind: 'rows'; readonly rows: readonly (readonly RibbonControl[])[] };

/** Rough widths, by which the rows come out about equally long. */
function widthOf(control: RibbonControl): number {
  if (control.kind === 'font') return 150;
  if (control.kind === 'size') return 68;
  if (control.kind === 'color') return 44;
  if (control.kind === 'choice') return control.width ?? 120;
  if (control.kind === 'typed' || control.kind === 'length') return 130;
  if (control.kind === 'menu') return control.text ? 100 : 46;
  if (control.kind === 'gallery') return 90;
  if (control.kind === 'break') return 0;
  if ((control.kind === 'button' || control.kind === 'toggle') && control.text) return 90;
  return 30;
}

const isLarge = (control: RibbonControl) =>
  (control.kind === 'gallery' && !control.button) || ('large' in control && control.large === true);

/** A large control as a small one with its name beside it; nothing for others. */
function smallForm(control: RibbonControl): RibbonControl | undefined {
  if (!isLarge(control)) return undefined;
  if (control.kind === 'gallery') return control.button ? { ...control, large: false } : undefined;
  if (control.kind === 'button' || control.kind === 'toggle' || control.kind === 'menu')
    return { ...control, large: false, text: true };
  return undefined;
}

/** The same with small controls where several large ones stand side by side. */
export const smallBlocks = remembered((controls: readonly RibbonControl[]): readonly RibbonBlock[] =>
  shrunk(ribbonBlocks(controls)),
);

function shrunk(blocks: readonly RibbonBlock[]): readonly RibbonBlock[] {
  const made: RibbonBlock[] = [];
  for (let at = 0; at < blocks.length; ) {
    const run: RibbonControl[] = [];
    for (let block = blocks[at]; block?.kind === 'large'; block = blocks[at + run.length]) {
      const small = smallForm(block.control);
      if (!small) break;
      run.push(small);
    }
    if (run.length > 1) made.push({ kind: 'rows', rows: twoRows(run) });
    else made.push(blocks[at]!);
    at += Math.max(run.length, 1);
  }
  return made;
}

/** Whether the group takes less room in its small form, in which a row of tiles is shorter, too. */
export const hasSmallForm = (controls: readonly RibbonControl[]): boolean =>
  smallBlocks(controls).length < ribbonBlocks(controls).length ||
  controls.some(control => control.kind === 'gallery' && !control.button && !control.smallTiles);

/** Whether names stand beside icons once the group is small. */
export const hasNames = (controls: readonly RibbonControl[]): boolean =>
  smallBlocks(controls).some(
    block =>
      block.kind === 'rows' &&
      block.rows
        .flat()
        .some(control => ('text' in control && control.text) || ('button' in control && control.button)),
  );

export function ribbonBlocks(controls: readonly RibbonControl[]): readonly RibbonBlock[] {
  const blocks: RibbonBlock[] = [];
  let small: RibbonControl[] = [];
  const endRows = () => {
    if (small.length) blocks.push({ kind: 'rows', rows: twoRows(small) });
    small = [];
  };
  for (const control of controls) {
    if (!isLarge(control)) small.push(control);
    else {
      endRows();
      blocks.push({ kind: 'large', control });
    }
  }
  endRows();
  return blocks;
}

/** Keeps the order, and breaks where the longer row is shortest; the first row may be the longer one. */
function twoRows(controls: readonly RibbonControl[]): readonly (readonly RibbonControl[])[] {
  const end = controls.findIndex(({ kind }) => kind === 'break');
  if (end >= 0) return [controls.slice(0, end), controls.slice(end + 1)].filter(row => row.length > 0);
  const widths = controls.map(widthOf);
  const sum = (list: readonly number[]) => list.reduce((total, width) => total + width, 0);
  const longest = (at: number) => Math.max(sum(widths.slice(0, at)), sum(widths.slice(at)) + 1);
  const breaks = controls.map((_, at) => at + 1);
  const best = breaks.reduce((chosen, at) => (longest(at) < longest(chosen) ? at : chosen));
  return [controls.slice(0, best), controls.slice(best)].filter(row => row.length > 0);
}
