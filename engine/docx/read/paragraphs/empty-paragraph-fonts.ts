// The fonts of empty paragraphs, for the caret and for text typed there.
import { child } from '#core/xml/node.ts';
import type { EmptyParagraphFontReader } from '#docx/model/document.ts';
import type { RunLooks } from '#docx/read/runs/run-look.ts';
import type { StyleResolver } from '#docx/read/styles/style-resolver.ts';

/** Holds the styles alone: a model that is kept must not keep the read that made it. */
export function emptyParagraphFontReader(styles: StyleResolver, looks: RunLooks): EmptyParagraphFontReader {
  return properties => {
    const { font } = styles.paragraph(styles.bases, properties);
    const mark = styles.run(font, child(properties, 'rPr'));
    return {
      run: looks.of(font).font,
      mark: looks.of(mark).font,
      ...(mark.hidden && { hidden: true }),
      ...(mark.caps && { caps: true }),
      ...(mark.smallCaps && { smallCaps: true }),
    };
  };
}
