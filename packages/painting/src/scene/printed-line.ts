// Lines of the screen as printed pages draw them.
import type { LinePrimitive } from '#types/scene.ts';

/** Parts of classic charts, whose dotted rules are printed as small squares. */
const chartPart = /(?:^|\/)charts\/chart[^/]*\.xml$/;

/** Hairlines and snapping to pixels belong to the screen; a printer has finer dots. */
export function printedLine(line: LinePrimitive): LinePrimitive {
  const { deviceHairline: _, ...printed } = line;
  if (!printed.screenSnapOnly) return printed;
  const { snapToPixels: _snap, screenSnapOnly: _screen, ...free } = printed;
  const [on, off] = free.dash ?? [];
  const isDotted = free.dash?.length === 2 && on === free.width && off === free.width && free.width > 0;
  return isDotted && chartPart.test(free.source?.part ?? '') ? { ...free, fillDashes: true } : free;
}
