// The document's theme: the colors and fonts that its styles, text and shapes follow.
import { attribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { readTheme, type WordTheme } from '#docx/read/styles/theme.ts';
import { changeThemePart, type ThemeChange } from '#drawing/theme/theme-part.ts';
import { diagramIn, refitTexts } from '#smartart/edit/stored-diagram.ts';
import { refreshColors, staleColors } from './theme-colors.ts';

/** Gives the document other theme colors or fonts, or another theme; what isn't named stays. */
export const changeTheme =
  (change: ThemeChange): WordCommand =>
  edit => {
    const { part } = edit.document.model;
    const before = edit.parts.related(part, 'theme');
    const font = before && themeAt(edit.parts, before).minor;
    followTheme(edit, changeThemePart(edit.parts, part, change));
    refitDiagrams(edit, font);
    return undefined;
  };

const themeAt = (parts: StagedParts, part: string): WordTheme =>
  readTheme(parseXmlText(serialize(parts.read(part))));

/** Their texts, which had this font before, may need more room now. */
function refitDiagrams({ parts, document }: WordEdit, fontBefore: string | undefined): void {
  const { model, story, tree } = document;
  for (const owner of new Set([model.part, story.part])) {
    const root = owner === story.part ? tree : parts.read(owner);
    for (const frame of [...walk(root, 'inline'), ...walk(root, 'anchor')]) {
      const diagram = diagramIn(parts, owner, frame);
      const [width, height] = ['cx', 'cy'].map(side => Number(attribute(first(frame, 'extent'), side)));
      if (diagram && width && height) refitTexts(diagram, fontBefore, { width, height });
    }
  }
}

/** Every color that is stored beside a name of the theme's becomes the theme's own. */
function followTheme(edit: WordEdit, part: string): void {
  const theme = themeAt(edit.parts, part);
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
