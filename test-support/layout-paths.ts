// Where the layouts of a presentation lie, for tests that add slides.
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';

/** Those of the first master, in its order. */
export const layoutPaths = (builder: PptxBuilder): readonly string[] =>
  builder.getSlideMasterCatalog()[0]!.layouts.map(({ partPath }) => partPath);
