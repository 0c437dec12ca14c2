// Whether changed looks are recorded while changes are tracked.
import { child } from '#core/xml/node.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { isOn } from '#docx/read/markup.ts';
import { relatedRoot } from '#docx/read/scope.ts';

export const tracksFormatting = ({ package: pkg, part }: WordDocumentModel): boolean =>
  !isOn(child(relatedRoot(pkg, part, 'settings'), 'doNotTrackFormatting'));
