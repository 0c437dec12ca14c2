// A new message with an attachment, in the mail program that the person chose on Windows.
import { spawn } from 'node:child_process';

/** Printed right before the call that opens the message. */
const callMark = 'KESTRO-MAPI-CALL';

/**
 * The wide call is missing in some mail programs (26 and 27 say so); the older one then does. Whoever closes the message
 * without sending it (1) has had it all the same.
 */
const script = `
$ErrorActionPreference = 'Stop'
Add-Type -TypeDefinition @'
using System;
using System.Runtime.InteropServices;
public static class Mail {
  [StructLayout(LayoutKind.Sequential)]
  struct Message {
    public uint Reserved; public IntPtr Subject, Text, Type, Received, Conversation; public uint Flags;
    public IntPtr From; public uint RecipientCount; public IntPtr Recipients; public uint FileCount; public IntPtr Files;
  }
  [StructLayout(LayoutKind.Sequential)]
  struct Attachment { public uint Reserved, Flags, Position; public IntPtr Path, Name, Type; }
  [DllImport("MAPI32.DLL")]
  static extern uint MAPISendMailW(IntPtr session, IntPtr window, ref Message message, uint flags, uint reserved);
  [DllImport("MAPI32.DLL")]
  static extern uint MAPISendMail(IntPtr session, IntPtr window, ref Message message, uint flags, uint reserved);
  static uint Send(string file, string subject, bool wide) {
    Func<string, IntPtr> text = value =>
      wide ? Marshal.StringToHGlobalUni(value) : Marshal.StringToHGlobalAnsi(value);
    var attachment = new Attachment { Position = 0xFFFFFFFF, Path = text(file) };
    var files = Marshal.AllocHGlobal(Marshal.SizeOf(typeof(Attachment)));
    Marshal.StructureToPtr(attachment, files, false);
    var message = new Message { Subject = text(subject), FileCount = 1, Files = files };
    // Sign in where needed, and show the message.
    return wide ? MAPISendMailW(IntPtr.Zero, IntPtr.Zero, ref message, 9, 0)
                : MAPISendMail(IntPtr.Zero, IntPtr.Zero, ref message, 9, 0);
  }
  public static uint Show(string file, string subject) {
    uint answer;
    try { answer = Send(file, subject, true); } catch (EntryPointNotFoundException) { answer = 26; }
    return answer == 26 || answer == 27 ? Send(file, subject, false) : answer;
  }
}
'@
[Console]::Out.WriteLine('${callMark}')
[Console]::Out.Flush()
$answer = [Mail]::Show($env:KESTRO_SEND_FILE, $env:KESTRO_SEND_SUBJECT)
if ($answer -le 1) { exit 0 } else { exit 1 }
`;

/** PowerShell reads its arguments as code, so that file and subject go beside them. */
export function windowsMailCommand(file: string, subject: string, env: NodeJS.ProcessEnv) {
  const system = env.SystemRoot ?? env.SYSTEMROOT ?? 'C:\\Windows';
  const encoded = Buffer.from(script, 'utf16le').toString('base64');
  return {
    command: `${system}\\System32\\WindowsPowerShell\\v1.0\\powershell.exe`,
    args: ['-NoProfile', '-NonInteractive', '-Sta', '-ExecutionPolicy', 'Bypass', '-EncodedCommand', encoded],
    env: { ...env, KESTRO_SEND_FILE: file, KESTRO_SEND_SUBJECT: subject },
  };
}

/**
 * Answers whether a new message holds the file. The message stays open for as long as the person writes, so one that is
 * there for `settleMs` counts; a mail program that doesn't get that far is given up after `timeoutMs`.
 */
export function attachWithWindowsMail(
  file: string,
  subject: string,
  { settleMs = 5000, timeoutMs = 60_000, env = process.env } = {},
): Promise<boolean> {
  const { command, args, env: variables } = windowsMailCommand(file, subject, env);
  return new Promise(resolve => {
    const program = spawn(command, args, {
      env: variables,
      windowsHide: true,
      stdio: ['ignore', 'pipe', 'ignore'],
    });
    let timer = setTimeout(() => {
      program.kill();
      resolve(false);
    }, timeoutMs);
    const end = (isAttached: boolean) => {
      clearTimeout(timer);
      resolve(isAttached);
    };
    let printed = '';
    const read = (text: Buffer) => {
      printed += text;
      if (!printed.includes(callMark)) return;
      program.stdout.off('data', read);
      clearTimeout(timer);
      timer = setTimeout(() => {
        program.stdout.destroy();
        program.unref();
        resolve(true);
      }, settleMs);
    };
    program.stdout.on('data', read);
    program.once('error', () => end(false));
    program.once('exit', code => end(code === 0));
  });
}
