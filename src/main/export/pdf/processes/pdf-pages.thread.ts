// One of several processes that paint the pages of a long document; `page-processes.ts` starts it.
import { readFile } from 'node:fs/promises';
import { deserialize } from 'node:v8';
import { registerNativeCodecs } from '#main/device/native-codecs.ts';
import { spooledPages } from '#main/export/pdf/page-spool.ts';
import { PdfPagePainter } from '#main/export/pdf/paint-pages.ts';
import { warmUp } from '#main/export/pdf/warm-up.ts';
import type { PageRun, PagesReply, PagesStart } from './page-processes.ts';

// Whoever started it is gone.
process.once('disconnect', () => process.exit());
registerNativeCodecs();
const reply = (message: PagesReply) => process.send!(message);

async function painterOf({ source, fonts, structureFile }: PagesStart): Promise<PdfPagePainter> {
  return new PdfPagePainter(spooledPages(source.pagesFolder, source.count, source.pages), {
    ...(fonts && { fonts }),
    ...(structureFile && { structure: deserialize(await readFile(structureFile)) }),
    onPage: () => reply('page'),
  });
}

// Whatever fails there fails again with the pages.
const ready = warmUp().catch(() => undefined);
process.once('message', (start: PagesStart) => {
  const painter = ready.then(() => painterOf(start));
  let painting: Promise<unknown> = painter.catch(() => undefined);
  process.on('message', ({ first, end, fonts = [] }: PageRun) => {
    // The next pages are painted while these are written.
    const painted = painting.then(async () => {
      const pages = await painter;
      pages.addFonts(fonts);
      return pages.paint(first, end);
    });
    painting = painted.catch(() => undefined);
    painted
      .then(({ written }) => written)
      .then(
        written => reply({ first, written }),
        (error: Error) => reply({ first, error: error.message }),
      );
  });
});
