// The document's theme: the colors and fonts that its styles, text and shapes follow.
import { serialize } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { readTheme, type WordTheme } from '#docx/read/styles/theme.ts';
import { changeThemePart, type ThemeChange } from '#drawing/theme/theme-part.ts';
import { refreshColors, staleColors } from './theme-colors.ts';

/** Gives the document other theme colors or fonts, or another theme; what isn't named stays. */
export const changeTheme =
  (change: ThemeChange): WordCommand =>
  edit => {
    followTheme(edit, changeThemePart(edit.parts, edit.document.model.part, change));
    return undefined;
  };

/** Every color that is stored beside a name of the theme's becomes the theme's own. */
function followTheme(edit: WordEdit, part: string): void {
  const theme = readTheme(parseXmlText(serialize(edit.parts.read(part))));
  for (const { path, colors } of staleColors(edit.document.tree, theme))
    refreshColors(edit.own(path), colors);
  for (const other of coloredParts(edit)) refreshPart(edit.parts, other, theme);
}

const colored = /\/(header\d*|footer\d*|footnotes|endnotes|styles|numbering)\.xml$/i;

function coloredParts({ document, parts }: WordEdit): readonly string[] {
  const { part } = document.model;
  return parts
    .partNames()
    .filter(name => name !== document.story.part && (name === part || colored.test(name)));
}

function refreshPart(parts: StagedParts, part: string, theme: WordTheme): void {
  if (staleColors(parts.read(part), theme).next().done) return;
  for (const { path, colors } of staleColors(parts.write(part), theme)) refreshColors(path.at(-1)!, colors);
}
