import type { PageTarget } from '../browser/targets';

/** Opens and closes the browser's developer tools for a page. They have their own window. */
export class DeveloperTools {
  private openTools: string | undefined;

  constructor(private readonly page: PageTarget) {}

  async toggle(): Promise<void> {
    const { browser, targetId } = this.page;
    if (await this.close()) return;
    this.openTools = (await browser.send('Target.openDevTools', { targetId })).targetId;
  }

  /** Closes the tools. Resolves to false if they were not open. */
  private async close(): Promise<boolean> {
    const { openTools } = this;
    this.openTools = undefined;
    if (!openTools) return false;
    return this.page.browser.send('Target.closeTarget', { targetId: openTools }).then(
      () => true,
      () => false,
    );
  }
}
