import { spawn } from 'node:child_process';

export type FileQuestion = {
  title: string;
  /** The suggested path. */
  defaultPath: string;
};

/**
 * Shows the file dialog of a helper program, such as zenity. Resolves to null if the user has closed it, and to
 * undefined if no such program is installed.
 */
export async function askTool({
  title,
  defaultPath,
}: FileQuestion): Promise<string | null | undefined> {
  if (!process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) return undefined;
  const name = `--title=${title}`;
  const zenity = ['--file-selection', name, '--save', '--confirm-overwrite'];
  const answer = await run('zenity', ...zenity, `--filename=${defaultPath}`);
  return answer === undefined ? run('kdialog', name, '--getsavefilename', defaultPath) : answer;
}

/** Runs a helper program, which prints the chosen path. It exits with 1 if the dialog was closed. */
function run(program: string, ...args: string[]): Promise<string | null | undefined> {
  return new Promise(resolve => {
    const tool = spawn(program, args, { stdio: ['ignore', 'pipe', 'ignore'] });
    let output = '';
    tool.stdout.setEncoding('utf8').on('data', text => {
      output += text;
    });
    tool.once('error', () => resolve(undefined));
    tool.once('close', code => {
      if (code === 0) resolve(output.replace(/\n$/, '') || null);
      else resolve(code === 1 ? null : undefined);
    });
  });
}
