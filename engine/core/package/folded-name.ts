// Names of parts are the same whatever their capitals, and whether a blank or an umlaut is written as an escape.

export function foldedName(name: string): string {
  return (name.includes('%') ? unescaped(name) : name).toLowerCase();
}

function unescaped(name: string): string {
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}
