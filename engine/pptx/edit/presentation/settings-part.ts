// The parts in which a presentation says how it is shown and opened, and how it was last looked at.
import { addLink, linkedPart } from '#pptx/building/package-links.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { ensureContentTypeOverride } from '#pptx/stored/links/edit-content-types.ts';

const roots = { presProps: 'presentationPr', viewProps: 'viewPr' } as const;

/** Made where the file has none. */
export function settingsPart({ builder, parts }: EditScope, kind: keyof typeof roots): string {
  const owner = builder.presentationPartPath;
  const known = linkedPart(parts, owner, kind);
  if (known) return known;
  const part = `${owner.slice(0, owner.lastIndexOf('/'))}/${kind}.xml`;
  const namespace = 'http://schemas.openxmlformats.org/presentationml/2006/main';
  const root = `p:${roots[kind]}`;
  builder.setPartXml(
    part,
    `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<${root} xmlns:p="${namespace}"></${root}>`,
  );
  const type = `application/vnd.openxmlformats-officedocument.presentationml.${kind}+xml`;
  ensureContentTypeOverride(parts, part, type);
  addLink(parts, owner, kind, part);
  return part;
}
