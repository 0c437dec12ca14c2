// Pages load pictures of slides from their files: no bytes of them pass through messages.
import { join } from 'node:path';
import type { SchemeAnswer, Schemes } from '#shell/shell.ts';

const scheme = 'kestro-preview';
const notFound: SchemeAnswer = { status: 404, headers: { 'Content-Type': 'text/plain' }, body: 'Not found' };

/** A presentation, one version of its file, a slide. */
const picturePath = /^\/([0-9a-f]{32}\/[0-9a-f]{32}\/slide-\d+\.png)$/;

export function servePictures(schemes: Pick<Schemes, 'handle' | 'file'>, root: string): void {
  schemes.handle(scheme, async request => {
    const name = picturePath.exec(new URL(request.url).pathname)?.[1];
    if (!name) return notFound;
    try {
      const answer = await schemes.file(join(root, name), request);
      // Another version of the file has another address.
      const lasting = { 'Content-Type': 'image/png', 'Cache-Control': 'max-age=31536000, immutable' };
      return { ...answer, headers: { ...answer.headers, ...lasting } };
    } catch {
      return notFound;
    }
  });
}

/** The address under which a page loads the picture in this file below `root`. */
export function pictureAddress(schemes: Pick<Schemes, 'pageAddress'>, root: string, file: string): string {
  const name = file.slice(root.length + 1).replaceAll('\\', '/');
  return schemes.pageAddress(`${scheme}://slides/${name}`);
}
