import {
  type Menu,
  MenuActions,
  type MenuItem,
  type MenuRole,
  type PageMenuBar,
  type PageMenuItem,
} from './menu';

type WindowMenuOptions = {
  runRole: (role: MenuRole) => void;
  showBar: (bar: PageMenuBar) => void;
  /** Shows a menu in the page. Resolves to the chosen command, or to undefined if none was chosen. */
  popUp: (items: PageMenuItem[], at: { x: number; y: number }) => Promise<number | undefined>;
};

/** The menu bar and the context menus of a window. The page draws them. */
export class WindowMenus {
  bar: PageMenuBar = { menus: [], isAutoHiding: false };
  private barActions: MenuActions;

  constructor(private readonly options: WindowMenuOptions) {
    this.barActions = new MenuActions(options.runRole, true);
  }

  setBar(menus: Menu[]): void {
    this.barActions = new MenuActions(this.options.runRole, true);
    this.bar.menus = menus.map(({ label, items }) => ({
      label,
      items: items.map(item => this.barActions.describe(item)),
    }));
    this.options.showBar(this.bar);
  }

  setBarAutoHide(isAutoHiding: boolean): void {
    this.bar.isAutoHiding = isAutoHiding;
    this.options.showBar(this.bar);
  }

  runBarCommand(command: number): void {
    this.barActions.run(command);
  }

  async popUp(items: MenuItem[], at: { x: number; y: number }): Promise<void> {
    const actions = new MenuActions(this.options.runRole, false);
    const described = items.map(item => actions.describe(item));
    // If the page is closed or reloaded, the menu closes without a choice.
    const command = await this.options.popUp(described, at).catch(() => undefined);
    if (command !== undefined) actions.run(command);
  }
}
