// Reads files into memory only when there is room for what opening them costs.
import { stat } from 'node:fs/promises';
import type { MemoryLease } from '#main/documents/registry/document-record.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';

export interface AdmittedFile {
  readonly bytes: Uint8Array;
  readonly lease: MemoryLease;
}

export interface Admission {
  /** Fails where the file doesn't fit beside what is open. Threads can read it in place when it is meant `forThreads`. */
  readAdmittedFile(path: string, forThreads?: boolean): Promise<AdmittedFile>;
  /** The bytes that will be kept differ from the file that was read: they must fit too. */
  recheckPackage(lease: MemoryLease, bytes: Uint8Array): void;
}

const free: MemoryLease = { release: () => {}, modelReady: () => {} };

/** For a machine on which memory is no question, and for tests. */
export const unboundedAdmission: Admission = {
  async readAdmittedFile(path, forThreads) {
    if (!(await stat(path)).isFile())
      throw Object.assign(new Error(`${path} is not a file`), { code: 'EISDIR' });
    return { bytes: await readBytes(path, forThreads), lease: free };
  },
  recheckPackage: () => {},
};
