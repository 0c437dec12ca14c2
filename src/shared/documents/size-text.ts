// The size of a file, as people read it.

const units = ['bytes', 'KB', 'MB', 'GB', 'TB'] as const;

/** "812 bytes", "3.4 MB", "120 MB". */
export function sizeText(bytes: number): string {
  const step = bytes < 1000 ? 0 : Math.min(units.length - 1, Math.floor(Math.log10(bytes) / 3));
  const value = bytes / 1000 ** step;
  return `${step === 0 || value >= 10 ? Math.round(value) : Math.round(value * 10) / 10} ${units[step]}`;
}
