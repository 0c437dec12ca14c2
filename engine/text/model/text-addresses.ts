// The places of texts within what holds them, by which painted text is found again: it names its own, and what stands
// around it is named before `/`.
export const paragraphAddress = (body: string, paragraph: number): string => `${body}/p${paragraph}`;

/** A bullet or number has the paragraph's own address, the text behind it this one. */
export const textAddress = (paragraph: string): string => `${paragraph}/t`;
