// A drawing that was pulled to a size by hand ends on a whole point, with some room beside it where its own size doesn't.
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type DrawingPlace, drawingCommand } from '#docx/edit/objects/find-drawing.ts';
import { numberOf, setNumbers } from '#docx/edit/objects/stored-numbers.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { emuPerPoint } from '#types/units.ts';

const emuPerTwip = 635;

export const padDrawing = (place: DrawingPlace): WordCommand =>
  drawingCommand(
    place,
    ({ position, member }) => {
      const extent = first(position, 'extent');
      if (!extent || member) return;
      let room = first(position, 'effectExtent');
      if (!room) {
        room = create(extent.name.replace('extent', 'effectExtent'), { l: 0, t: 0, r: 0, b: 0 });
        position.children.splice(position.children.indexOf(extent) + 1, 0, room);
      }
      const [left, top, right, bottom] = ['l', 't', 'r', 'b'].map(side => numberOf(room, side)) as [
        number,
        number,
        number,
        number,
      ];
      // So much room is that of a border, a shadow or a turn.
      if (left !== 0 || top !== 0 || right >= emuPerPoint || bottom >= emuPerPoint) return;
      setNumbers(room, { r: padOf(numberOf(extent, 'cx')), b: padOf(numberOf(extent, 'cy')) });
    },
    () => {},
  );

function padOf(emu: number): number {
  const twips = Math.round(emu / emuPerTwip);
  return Math.max(0, Math.floor(twips / 20 + 0.5) * 20 - twips) * emuPerTwip;
}
