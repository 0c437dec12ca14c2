const longest = 32;

/** A short name for a project that begins with this request: its first words. */
export function projectNameFor(request: string): string {
  const [first = ''] = request.trim().split(/[\n.!?:;]/, 1);
  const words = first
    .replace(/[\\/*"<>|]/g, ' ')
    .split(/\s+/)
    .filter(Boolean);
  let name = '';
  for (const word of words) {
    const next = name ? `${name} ${word}` : word;
    if (next.length > longest) break;
    name = next;
  }
  return name;
}
