// The temporary files that this process is writing at this moment; the sweep leaves them alone.
export const writing = new Set<string>();
