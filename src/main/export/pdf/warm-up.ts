// The first page of a thread takes ten times as long as any later one: fonts are read and code is compiled. A page that
// nobody sees takes that time while the person still chooses.
import type { TextPrimitive } from '#types/scene.ts';
import { PdfPagePainter } from './paint-pages.ts';

const families = ['Calibri', 'Times New Roman', 'Arial'];
const rows = 40;
const columns = 10;
const clip = { x: 0, y: 0, width: 600, height: 800 };

export async function warmUp(): Promise<void> {
  const fonts = families.map(family => ({ family, size: 10, color: '#000000' }));
  const primitives = Array.from(
    { length: rows * columns },
    (_, at): TextPrimitive => ({
      kind: 'text',
      x: 50 * (at % columns),
      y: 20 * Math.ceil((at + 1) / columns),
      text: `${at} words`,
      layoutWidth: 40,
      font: fonts[at % fonts.length]!,
      clip,
      source: { part: '', address: `A${at + 1}` },
    }),
  );
  const page = { width: clip.width, height: clip.height, diagnostics: [], primitives };
  const structure = { children: [], cells: true };
  const painter = new PdfPagePainter({ count: 1, page: () => page }, { structure });
  const { written } = await painter.paint(0, 1);
  await written;
}
