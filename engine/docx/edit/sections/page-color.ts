// The color of the paper, which shows on screens.
import { creator, remove } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { storedColor } from '#docx/edit/format/named-color.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { setSetting } from '#docx/edit/review/track-setting.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';

/** `#rrggbb`, or a color of the theme, which goes along with it; nothing leaves the paper white. */
export const setPageColor =
  (color: string | undefined): WordCommand =>
  edit => {
    const { document, prefix, parts } = edit;
    const { part } = document.model;
    const isOpen = document.story.part === part;
    const root = isOpen ? edit.open([first(document.tree)!]) : first(parts.write(part))!;
    const old = first(root, 'background');
    if (old) remove(root, old);
    if (color) {
      const { shown, theme } = storedColor(color);
      root.children.unshift(creator(prefix)('background', { color: shown, ...theme }));
    }
    setSetting(writeMainPart(edit, 'settings'), 'displayBackgroundShape', color ? {} : undefined);
    return undefined;
  };
