// What else is recorded while changes are tracked: changed looks, and moved text as such.
import { child } from '#core/xml/node.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { isOn } from '#docx/read/markup.ts';
import { relatedRoot } from '#docx/read/scope.ts';

export const tracksFormatting = ({ package: pkg, part }: WordDocumentModel): boolean =>
  !isOn(child(relatedRoot(pkg, part, 'settings'), 'doNotTrackFormatting'));

/** Whether text that was taken to another place is told apart from text that went and text that came. */
export const tracksMoves = ({ package: pkg, part }: WordDocumentModel): boolean =>
  !isOn(child(relatedRoot(pkg, part, 'settings'), 'doNotTrackMoves'));
