// The diagrams of the sheet in front, as the window's tools for diagrams know them.
import type { DiagramHost } from '#pages/shared/diagrams/diagram-host.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import type { DiagramFacts } from '#smartart/model/diagram-facts.ts';

export class SheetDiagrams implements DiagramHost {
  readonly #view: SheetView;

  constructor(view: SheetView) {
    this.#view = view;
  }

  get readOnly(): boolean {
    return this.#view.objects.readOnly;
  }

  get #told() {
    return this.#view.sheet?.objects.diagram;
  }

  diagram(): string | undefined {
    return this.#told?.id;
  }

  facts(): DiagramFacts | undefined {
    return this.#told?.facts;
  }

  async insert(layoutId: string): Promise<void> {
    await this.#view.client.run('insertDiagram', layoutId);
    this.openText();
  }

  edit(name: string, edit: DiagramEdit, joins?: string): Promise<void> {
    return this.#view.client.run('editDiagram', name, edit, joins);
  }

  openText(): void {
    this.#view.panes.show('smartArtText');
  }
}
