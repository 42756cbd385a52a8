import { spawn } from 'node:child_process';

export type FileQuestion = {
  title: string;
  /** The suggested path in a dialog for saving. Left out in a dialog for opening. */
  defaultPath?: string;
  isFolder?: boolean;
  canChooseMany?: boolean;
};

type Command = [program: string, ...args: string[]];

/** Shows the file dialog of a helper program, such as zenity. Resolves to undefined if none is installed. */
export async function askTool(question: FileQuestion): Promise<string[] | undefined> {
  if (!process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) return undefined;
  const output = (await run(describeZenity(question))) ?? (await run(describeKdialog(question)));
  if (!output) return output === '' ? [] : undefined;
  // If only one file can be chosen, don't split the output into lines, since the path may contain line
  // breaks.
  return question.canChooseMany ? output.split('\n') : [output];
}

function describeZenity({ title, defaultPath, isFolder, canChooseMany }: FileQuestion): Command {
  return [
    'zenity',
    '--file-selection',
    '--separator=\n',
    `--title=${title}`,
    ...(defaultPath ? ['--save', '--confirm-overwrite', `--filename=${defaultPath}`] : []),
    ...(isFolder ? ['--directory'] : []),
    ...(canChooseMany ? ['--multiple'] : []),
  ];
}

function describeKdialog({ title, defaultPath, isFolder, canChooseMany }: FileQuestion): Command {
  const start = `--title=${title}`;
  if (defaultPath) return ['kdialog', start, '--getsavefilename', defaultPath];
  if (isFolder) return ['kdialog', start, '--getexistingdirectory', '.'];
  const many = canChooseMany ? ['--multiple', '--separate-output'] : [];
  return ['kdialog', start, ...many, '--getopenfilename', '.'];
}

/**
 * Runs a helper program and returns its output: one path per line. The program exits with 1 if the dialog was
 * closed.
 */
function run([program, ...args]: Command): Promise<string | undefined> {
  return new Promise(resolve => {
    const tool = spawn(program, args, { stdio: ['ignore', 'pipe', 'ignore'] });
    let output = '';
    tool.stdout.setEncoding('utf8').on('data', text => {
      output += text;
    });
    tool.once('error', () => resolve(undefined));
    tool.once('close', code => {
      if (code === 0) resolve(output.replace(/\n$/, ''));
      else resolve(code === 1 ? '' : undefined);
    });
  });
}
