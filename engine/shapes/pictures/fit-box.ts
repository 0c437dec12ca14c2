// A picture that takes the place of another.
interface Size {
  readonly width: number;
  readonly height: number;
}

/** The largest size with these proportions, width by height, that has room in the box. */
export function fitBox(box: Size, proportions: number): Size {
  const width = Math.min(box.width, box.height * proportions);
  return { width, height: width / proportions };
}
