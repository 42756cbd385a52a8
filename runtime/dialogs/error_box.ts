import { spawn } from 'node:child_process';

/** Programs of the desktop that show a message. */
const TOOLS: ((title: string, content: string) => [program: string, ...args: string[]])[] = [
  (title, content) => ['zenity', '--error', '--no-markup', `--title=${title}`, `--text=${content}`],
  (title, content) => ['kdialog', `--title=${title}`, '--error', ` ${content}`],
  (title, content) => ['xmessage', '-center', '-title', title, ` ${content}`],
];

/**
 * Shows an error without a browser, with a program of the desktop. Also writes it to standard error, because
 * these programs don't report whether they could reach the screen.
 */
export async function showErrorBox(title: string, content: string): Promise<void> {
  const hasScreen = process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
  for (const describe of hasScreen ? TOOLS : []) {
    if (await runTool(describe(title, content))) break;
  }
  process.stderr.write(`${title}\n${content}\n`);
}

function runTool([program, ...args]: [string, ...string[]]): Promise<boolean> {
  return new Promise(resolve => {
    const tool = spawn(program, args, { stdio: 'ignore' });
    tool.once('error', () => resolve(false));
    // With the exit code 1, the user has closed the box without pressing its button, or there is no screen.
    tool.once('exit', code => resolve(code === 0 || code === 1));
  });
}
