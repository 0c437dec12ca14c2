// The name of a project as it is shown, and the name of the folder that is made for it.
import { fittingName } from '#main/files/fitting-name.ts';

const longestName = 200;

/** One line without blanks around it; empty when nothing is left. */
export const workspaceDisplayName = (name: string): string =>
  [...name.replace(/[\s\p{Cc}]+/gu, ' ').trim()].slice(0, longestName).join('').trim();

/** No disk, or not every one, takes them in a name. */
const unsafe = /[\u0000-\u001f<>:"/\\|?*]/g;
/** Well below what any disk allows, so that " 2" and the like still fit. */
const folderBytesMax = 180;
const reserved = /^(?:con|prn|aux|nul|com[0-9¹²³]|lpt[0-9¹²³])\s*(?=\.|$)/i;

/** Empty when the name has nothing that a folder can be called. */
export function workspaceFolderName(name: string): string {
  const safe = workspaceDisplayName(name).replace(unsafe, '-');
  const fitting = wholeCharacters(safe, fittingName(safe, folderBytesMax).length).replace(
    /^[\s.]+|[\s.]+$/g,
    '',
  );
  return fitting.replace(reserved, found => `${found.trimEnd()} workspace`);
}

/** As many characters, as a person counts them, as fit into so many units. */
function wholeCharacters(text: string, most: number): string {
  let end = 0;
  for (const { index, segment } of new Intl.Segmenter().segment(text))
    if (index + segment.length <= most) end = index + segment.length;
  return text.slice(0, end);
}
