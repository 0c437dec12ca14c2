// The color of the paper, which shows on screens.
import { create, remove } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { setSetting } from '#docx/edit/review/track-setting.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { BODY } from '#docx/model/addresses.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** `#rrggbb`; nothing leaves the paper white. */
export const setPageColor =
  (color: string | undefined): WordCommand =>
  edit => {
    const { document, prefix } = edit;
    if (document.story.address !== BODY)
      throw new UserFacingError(tr('Close the header or footer first to color the pages.'));
    const root = edit.open([first(document.tree)!]);
    const old = first(root, 'background');
    if (old) remove(root, old);
    const says = { [`${prefix}:color`]: color?.replace('#', '').toUpperCase() ?? '' };
    if (color) root.children.unshift(create(`${prefix}:background`, says));
    setSetting(writeMainPart(edit, 'settings'), 'displayBackgroundShape', color ? {} : undefined);
    return undefined;
  };
