import { spawn } from 'node:child_process';
import { openPlainWindow } from '../browser/plain_browser';

/**
 * Programs that copy a text to the clipboard, where it stays after the application has ended. `needs` is the
 * environment variable that the program requires.
 */
const TOOLS: { needs: string; command: [program: string, ...args: string[]] }[] = [
  { needs: 'WAYLAND_DISPLAY', command: ['wl-copy'] },
  { needs: 'DISPLAY', command: ['xclip', '-selection', 'clipboard'] },
  { needs: 'DISPLAY', command: ['xsel', '--clipboard', '--input'] },
];

/** Copies text without a window. Pages use `navigator.clipboard` instead. */
export async function writeClipboardText(text: string): Promise<void> {
  for (const { needs, command } of TOOLS) {
    if (process.env[needs] && (await runTool(command, text))) return;
  }
  await copyInBrowser(text);
}

function runTool([program, ...args]: [string, ...string[]], text: string): Promise<boolean> {
  return new Promise(resolve => {
    const tool = spawn(program, args, { stdio: ['pipe', 'ignore', 'ignore'] });
    tool.once('error', () => resolve(false));
    tool.once('exit', code => resolve(code === 0));
    tool.stdin.on('error', () => {});
    tool.stdin.end(text);
  });
}

/** Copies the text with a temporary browser window. The desktop keeps the text when the browser ends. */
async function copyInBrowser(text: string): Promise<void> {
  const window = await openPlainWindow({ bounds: { width: 200, height: 100 } });
  try {
    await window.session.send('Emulation.setFocusEmulationEnabled', { enabled: true });
    const isCopied = await window.run(`
      addEventListener('copy', event => {
        event.preventDefault();
        event.clipboardData.setData('text/plain', ${JSON.stringify(text)});
      });
      document.execCommand('copy')`);
    if (!isCopied) throw new Error('The browser did not copy the text');
  } finally {
    await window.end();
  }
}
