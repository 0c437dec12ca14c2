// How large a picture is, and how densely its dots lie.

/** In pixels; of an SVG in CSS pixels, which may be fractions. */
export interface PictureSize {
  readonly width: number;
  readonly height: number;
}

/** Dots per inch. */
export interface PictureResolution {
  readonly x: number;
  readonly y: number;
}
