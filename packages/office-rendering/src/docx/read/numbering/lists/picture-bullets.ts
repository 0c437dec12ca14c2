// Pictures that stand as list labels.
import type { OfficePackage } from '#core/package/office-package.ts';

export interface PictureBullet {
  readonly dataUri: string;
  readonly width: number;
  readonly height: number;
}

/** The picture of a bullet by its id; nothing where it can't be shown. */
export function decodePictureBullet(
  _pkg: OfficePackage,
  _part: string,
  _id: string,
): PictureBullet | undefined {
  return undefined;
}
