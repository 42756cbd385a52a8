/*
 * Serves a flat list of menu items over D-Bus. The exported handlers read the current list on each
 * call, so the desktop pulls layout and properties from here and sends clicks back by id. An id is
 * the item's position in the list plus one, and 0 stands for the menu itself. Replacing the list
 * raises the revision and signals the desktop, which can then fetch the new layout.
 */
import type { MenuItem } from '../window/menu';
import type { Bus } from './dbus/bus';
import { Variant } from './dbus/values';

const MENU = 'com.canonical.dbusmenu';
const ROOT = 0;

type Layout = [id: number, properties: [string, Variant][], children: Variant[]];

/** The menu of the tray icon. The desktop gets the items from here, draws them and reports clicks. */
export class TrayMenu {
  private revision = 1;

  constructor(
    private readonly bus: Bus,
    private readonly path: string,
    private items: MenuItem[],
  ) {
    bus.export(path, {
      [MENU]: {
        methods: {
          GetLayout: (parent: number) => [
            'u(ia{sv}av)',
            this.revision,
            this.describeLayout(parent),
          ],
          // An empty list of ids asks for all items: with three items, 1, 2 and 3.
          GetGroupProperties: (ids: number[]) => {
            const wanted = ids.length > 0 ? ids : this.items.map((_, index) => index + 1);
            return ['a(ia{sv})', wanted.map(id => [id, this.describeItem(id)])];
          },
          // The reply must hold a variant, so an unknown id or property gives an empty text.
          GetProperty: (id: number, name: string) => [
            'v',
            new Map(this.describeItem(id)).get(name) ?? new Variant('s', ''),
          ],
          Event: (id: number, event: string) => {
            this.take(id, event);
            return [''];
          },
          EventGroup: (events: [id: number, event: string][]) => {
            for (const [id, event] of events) this.take(id, event);
            return ['ai', []];
          },
          AboutToShow: () => ['b', false],
          AboutToShowGroup: () => ['aiai', [], []],
        },
        properties: {
          Version: () => new Variant('u', 3),
          Status: () => new Variant('s', 'normal'),
          TextDirection: () => new Variant('s', 'ltr'),
          IconThemePath: () => new Variant('as', []),
        },
      },
    });
  }

  setItems(items: MenuItem[]): void {
    this.items = items;
    // Raise the number before the signal, so that it matches what GetLayout returns next. The
    // first replacement sends 2.
    this.revision++;
    const changed = { path: this.path, interface: MENU, member: 'LayoutUpdated' };
    this.bus.signal(changed, 'ui', this.revision, ROOT);
  }

  private describeLayout(parent: number): Layout {
    // Only the root has children. Any other id gets its own properties and an empty list.
    const children = parent === ROOT ? this.items.map((_, index) => index + 1) : [];
    return [
      parent,
      this.describeItem(parent),
      children.map(id => new Variant('(ia{sv}av)', [id, this.describeItem(id), []])),
    ];
  }

  /** Returns an item's id and properties. Ids start at 1. */
  private describeItem(id: number): [string, Variant][] {
    if (id === ROOT) return [['children-display', new Variant('s', 'submenu')]];
    const item = this.items[id - 1];
    // The desktop may still use an id from a longer, earlier list. With two items, id 3 reads
    // index 2 and finds nothing.
    if (!item) return [];
    if (item.type === 'separator') return [['type', new Variant('s', 'separator')]];
    return [
      // A single "_" would mark the next letter as a shortcut.
      ['label', new Variant('s', item.label.replaceAll('_', '__'))],
      ['enabled', new Variant('b', item.isEnabled !== false)],
    ];
  }

  private take(id: number, event: string): void {
    const item = this.items[id - 1];
    if (event === 'clicked' && item && item.type !== 'separator') item.action?.();
  }
}
