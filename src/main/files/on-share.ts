/** Whether a path leads to another machine: already looking there would reach that. */
export const isOnShare = (path: string): boolean => /^[\\/]{2}/.test(path);
