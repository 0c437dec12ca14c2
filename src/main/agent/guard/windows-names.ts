// Names that other systems take and Windows can't store.

const forbidden = /[<>:"|?*]/;
const control = /[\u0000-\u001f]/;
const reserved = /^(?:con|prn|aux|nul|com[0-9¹²³]|lpt[0-9¹²³]|conin\$|conout\$)\s*(?:\..*)?$/i;

/** Why Windows can't store the project path, as a sentence; null when it can. */
export function windowsNameProblem(path: string): string | null {
  for (const name of path.split(/[/\\]/)) {
    if (name === '' || name === '.' || name === '..') continue;
    const bad = forbidden.exec(name)?.[0];
    if (bad) return `"${name}" contains "${bad}", which Windows does not allow in file names.`;
    if (control.test(name))
      return `"${name}" contains a control character, which Windows does not allow in file names.`;
    if (reserved.test(name)) return `"${name}" is a name Windows reserves.`;
    if (/[. ]$/.test(name)) return `"${name}" ends with a dot or space, which Windows drops.`;
  }
  return null;
}
