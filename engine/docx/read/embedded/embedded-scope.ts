// The documents embedded in the one that is read, each with its own package, styles and lists.
import { NumberingResolver } from '#docx/read/numbering/lists/resolver.ts';
import { RunLooks } from '#docx/read/runs/run-look.ts';
import { type DocumentScope, relatedRoot } from '#docx/read/scope.ts';
import { StyleResolver } from '#docx/read/styles/style-resolver.ts';
import type { EmbeddedDocument } from './import/embedded-docx.ts';

export interface AltChunkScope extends DocumentScope {
  /** The part that holds the embedded document, in the host's package. */
  readonly target: string;
  readonly document: EmbeddedDocument;
}

/** The scope of an embedded document: its own parts and lists, the host's theme. */
export function altChunkScope(
  host: DocumentScope,
  target: string,
  document: EmbeddedDocument,
): AltChunkScope {
  const { pkg, part, styles: root } = document;
  const styles = root
    ? new StyleResolver(root, host.styles.theme, host.styles.withFontFallbacks)
    : host.styles;
  const looks = styles === host.styles ? host.looks : new RunLooks(styles);
  const numbering = new NumberingResolver(
    relatedRoot(pkg, part, 'numbering'),
    relatedRoot(pkg, part, 'styles'),
    {
      markerFont: (base, props) => looks.of(styles.labelFont(base, props)).font,
      pictureBullet: () => undefined,
    },
  );
  return { target, document, pkg, part, styles, looks, numbering };
}
