// The part in which a presentation says how it is shown, printed and opened.
import { addLink, linkedPart } from '#pptx/building/package-links.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { ensureContentTypeOverride } from '#pptx/stored/links/edit-content-types.ts';

/** Made where the file has none. */
export function propertiesPart({ builder, parts }: EditScope): string {
  const owner = builder.presentationPartPath;
  const known = linkedPart(parts, owner, 'presProps');
  if (known) return known;
  const part = `${owner.slice(0, owner.lastIndexOf('/'))}/presProps.xml`;
  const namespace = 'http://schemas.openxmlformats.org/presentationml/2006/main';
  builder.setPartXml(
    part,
    `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<p:presentationPr xmlns:p="${namespace}"></p:presentationPr>`,
  );
  ensureContentTypeOverride(
    parts,
    part,
    'application/vnd.openxmlformats-officedocument.presentationml.presProps+xml',
  );
  addLink(parts, owner, 'presProps', part);
  return part;
}
