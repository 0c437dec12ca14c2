// How a style looks where it is offered: its name, in its own font.
import type { ListedStyle } from '#docx/edit/styles/style-list.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { substituteOf } from '#painting/fonts/twins.ts';

export function styleTile({ id, name, font }: ListedStyle): Choice {
  return {
    value: id,
    label: name,
    style: {
      // No font is fetched for a style that no text may have.
      fontFamily: [font.family, substituteOf(font.family).family]
        .map(name => JSON.stringify(name))
        .join(', '),
      fontWeight: font.bold ? 700 : 400,
      fontStyle: font.italic ? 'italic' : 'normal',
      fontSize: Math.min(Math.max(font.size, 10), 16),
      color: font.automaticColor
        ? ''
        : `oklch(from ${font.color} clamp(var(--leastLight), l, var(--mostLight)) c h)`,
    },
  };
}
