// The colors of what lies over the cells, on a light and on a dark screen.

export interface MarkColors {
  readonly heading: string;
  readonly headingText: string;
  readonly headingLine: string;
  readonly chosenHeading: string;
  readonly chosenText: string;
  readonly accent: string;
  /** Around pages and charts. */
  readonly desk: string;
}

export const lightMarks: MarkColors = {
  heading: '#F5F6F7',
  headingText: '#424A53',
  headingLine: '#D0D4D9',
  chosenHeading: '#D6E4F5',
  chosenText: '#1F5FA8',
  accent: '#2F6CB8',
  desk: '#E3E6EA',
};

export const darkMarks: MarkColors = {
  heading: '#26292D',
  headingText: '#C3C9D0',
  headingLine: '#43494F',
  chosenHeading: '#2D4664',
  chosenText: '#A9CDF5',
  accent: '#2F6CB8',
  desk: '#17191B',
};
