// Reads a file for the window: in slices that leave it alive, with the fonts that the document brings along.
import { eventLoopTurn } from '#core/bytes/slices.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { keepTree } from '#core/package/stored-trees.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { parseDocxAsync } from '#docx/read/open-document.ts';
import type { ViewHost } from '#pages/shared/document-view.ts';
import { type FileOfDocument, openedPackage } from '#pages/shared/editor/opened-package.ts';
import { addFontFaces } from '#pages/shared/fonts/page-fonts.ts';
import { readEmbeddedFonts } from '#painting/fonts/embedded-fonts.ts';

/** Collecting garbage may take as long again, and a frame has 16 ms. */
const sliceMs = 5;

export async function readModel(document: FileOfDocument, host?: ViewHost): Promise<WordDocumentModel> {
  const pkg = openedPackage(document);
  let tree: LosslessNode | undefined;
  const model = await parseDocxAsync(pkg, {
    yield: eventLoopTurn,
    budgetMs: sliceMs,
    mainLexical: read => void (tree = read),
    ...(host && { signal: host.closed, stage: host.opening }),
  });
  if (tree) keepTree(pkg, model.part, tree);
  const fonts = readEmbeddedFonts(pkg, model.part);
  if (fonts.length)
    await addFontFaces(
      fonts.map(face => ({ ...face, style: face.italic ? 'italic' : 'normal' })),
      true,
    );
  return model;
}
