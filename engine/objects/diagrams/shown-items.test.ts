/*
 * Creates small diagrams in a Word package, edits them as an editor would, and checks what
 * `shownItems` reports and what the stored data then says. An outline goes in as lines and comes
 * back in the same notation, so cases read as before and after. Each look serializes the staged
 * parts and parses them anew, so it sees what an edit wrote and not an older tree.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { changeDiagram } from '#smartart/edit/change-diagram.ts';
import { newDiagram } from '#smartart/edit/new-diagram.ts';
import { diagramIn } from '#smartart/edit/stored-diagram.ts';
import { diagramFacts } from '#smartart/model/diagram-facts.ts';
import { relationships, themeXml, wordFile } from '#test-support/office-file.ts';
import { shownItems } from './shown-items.ts';

/**
 * In EMU, about 472 by 315 points. Creating, changing and reading share it, as boxes and letter
 * sizes are fractions of it.
 */
const frame = { width: 6_000_000, height: 4_000_000 };

function opened(outline: readonly string[], { family = 'Calibri', layout = 'columns' } = {}) {
  const file = wordFile('<w:p/>', {
    'word/_rels/document.xml.rels': relationships({ rId1: ['theme', 'theme.xml'] }),
    'word/theme.xml': themeXml.replaceAll('Calibri', family),
  });
  const parts = new StagedParts(new OfficePackage(file));
  const owner = 'word/document.xml';
  // A leading blank means level 1 and is trimmed off again, so a lone blank becomes an empty item
  // at level 1.
  const items = outline.map(line => ({ level: line.startsWith(' ') ? 1 : 0, text: line.trim() }));
  const graphic = newDiagram(parts, owner, { layoutId: `urn:kestro:diagrams:${layout}`, items }, { frame });
  const diagram = diagramIn(parts, owner, graphic)!;
  const tree = (part: string) => parseXmlText(serialize(parts.read(part)));
  // No theme is passed, so colors come from the usual one, and another font shows only through
  // what was saved in the drawing.
  const shown = () =>
    shownItems(
      { data: tree(diagram.data), drawing: tree(diagram.drawing!), layout: tree(diagram.layout!) },
      frame,
      undefined,
    );
  return {
    shown,
    // Finds the shape by its whole text: `One\nTwo` is the one shape that shows both items.
    type(before: string, text: string) {
      const { shape } = shown().find(each => each.text?.value === before)!;
      changeDiagram(diagram, { do: 'type', shape, text }, { frame });
    },
    fill(shape: string) {
      const picture = { type: 'picture', imageData: 'iVBORw0KGgo=', imageContentType: 'image/png' } as const;
      changeDiagram(diagram, { do: 'picture', shape, picture }, { frame });
    },
    outline: () => diagramFacts(tree(diagram.data))!.items.map(({ level, text }) => ' '.repeat(level) + text),
  };
}

test('what is typed into a shape goes to the items that it shows', () => {
  const cases: [before: string[], shape: string, typed: string, after: string[]][] = [
    [['Head', ' One', ' Two'], 'Head', 'Title', ['Title', ' One', ' Two']],
    [['Head', ' One', ' Two'], 'One\nTwo', 'One\nNew\nTwo!', ['Head', ' One', ' New', ' Two!']],
    [['Head', ' One', ' Two'], 'One\nTwo', 'Two', ['Head', ' Two']],
    [['Head', ' One'], 'One', 'One\nTwo', ['Head', ' One', ' Two']],
    // Empty items are filled before there are new ones.
    [['Head', ' ', ' '], '', 'One\nTwo\nThree', ['Head', ' One', ' Two', ' Three']],
  ];
  for (const [before, shape, typed, after] of cases) {
    const diagram = opened(before);
    diagram.type(shape, typed);
    assert.deepEqual(diagram.outline(), after, `${shape} → ${typed}`);
  }
});

test('a shape that the layout has for a picture asks for one until it is there', () => {
  const diagram = opened(['Ann', 'Ben'], { layout: 'pictures' });
  const open = () => diagram.shown().filter(({ takesPicture }) => takesPicture);
  // Two items give exactly two open places; filling the first must leave the second waiting.
  const [first, second, ...others] = open();
  assert.equal(others.length, 0);
  diagram.fill(first!.shape);
  assert.deepEqual(
    open().map(({ shape }) => shape),
    [second!.shape],
  );
});

test('an editor knows the colors and the size of what a shape says', () => {
  const [head, details] = opened(['Head', ' One']).shown();
  assert.deepEqual([head!.text!.color, head!.text!.ground], ['#FFFFFF', '#4472C4']);
  assert.equal(details!.item, head!.item);
  // Of a frame 315 points high, this allows letters of roughly 16 to 79 points.
  assert(head!.text!.size > 0.05 && head!.text!.size < 0.25);
});

test('wide letters are smaller, so that words stay in their shapes', () => {
  const [usual, wide] = ['Calibri', 'Verdana'].map(
    family => opened(['Communication', 'Two', 'Three', 'Four', 'Five'], { family }).shown()[0]!.text!.size,
  );
  assert(wide! < usual! * 0.85);
});
