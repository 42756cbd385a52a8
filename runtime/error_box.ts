import { spawn } from 'node:child_process';

/** What desktops have for showing a message. */
const TOOLS: ((title: string, content: string) => [program: string, ...args: string[]])[] = [
  (title, content) => ['zenity', '--error', '--no-markup', `--title=${title}`, `--text=${content}`],
  (title, content) => ['kdialog', `--title=${title}`, '--error', ` ${content}`],
  (title, content) => ['xmessage', '-center', '-title', title, ` ${content}`],
];

/** The last resort, when there is no browser: a tool of the desktop, else standard error. */
export async function showErrorBox(title: string, content: string): Promise<void> {
  const hasScreen = process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
  for (const describe of hasScreen ? TOOLS : []) {
    if (await runTool(describe(title, content))) return;
  }
  process.stderr.write(`${title}\n${content}\n`);
}

function runTool([program, ...args]: [string, ...string[]]): Promise<boolean> {
  return new Promise(resolve => {
    const tool = spawn(program, args, { stdio: 'ignore' });
    tool.once('error', () => resolve(false));
    // 1 says that somebody closed the box without pressing its button.
    tool.once('exit', code => resolve(code === 0 || code === 1));
  });
}
