// Parts of a picture that don't show.
import { first } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { type Drawing, type DrawingPlace, drawingCommand } from '#docx/edit/objects/find-drawing.ts';
import { cropOlder } from '#docx/edit/objects/older/older-looks.ts';
import { setSize, sizeOf } from '#docx/edit/objects/size-and-turn.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { Margins } from '#docx/model/table.ts';
import { readCrop as cropOf } from '#drawing/fills/read-crop.ts';
import { writeFormat } from '#shapes/format/write-format.ts';

/** Shares of the whole picture that are cut off at each side. */
export function readCrop({ content }: Drawing): Margins {
  const fill = first(content, 'blipFill');
  const crop = fill && cropOf(parseXmlText(serialize(fill)));
  return crop ?? { left: 0, top: 0, right: 0, bottom: 0 };
}

/** What is left keeps its scale, so the frame becomes smaller or larger with the crop. */
export const cropPicture = (place: DrawingPlace, crop: Margins): WordCommand =>
  drawingCommand(
    place,
    drawing => {
      const fill = first(drawing.content, 'blipFill');
      if (!fill) return;
      const before = readCrop(drawing);
      const shown = ({ left, right, top, bottom }: Margins) => ({ x: 1 - left - right, y: 1 - top - bottom });
      const [old, now] = [shown(before), shown(crop)];
      if (now.x <= 0 || now.y <= 0 || old.x <= 0 || old.y <= 0) return;
      writeFormat(drawing.content!, { imageCrop: crop });
      const { width, height } = sizeOf(drawing);
      setSize(drawing, { width: (width * now.x) / old.x, height: (height * now.y) / old.y });
    },
    ({ shape }) => cropOlder(shape, crop),
  );
