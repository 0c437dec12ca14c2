// Headers and footers, each in a part of its own.
import { headerKinds } from '#legacy/word/read/headers.ts';
import { addPart, type Writing } from './writing.ts';

/** Writes all of them, and gives for each section what refers to its own; the others go on from the section before. */
export function writeHeaders(writing: Writing): readonly string[] {
  const { doc, writer } = writing;
  return doc.headers.sections.map(stories =>
    stories
      .map((story, index) => {
        if (!story) return '';
        const { element, type } = headerKinds[index]!;
        const root = element === 'header' ? 'hdr' : 'ftr';
        const id = addPart(writing, element, `${element}1`, root, part =>
          writer.storyXml(story.start, story.end, part),
        );
        return `<w:${element}Reference w:type="${type}" r:id="${id}"/>`;
      })
      .join(''),
  );
}
