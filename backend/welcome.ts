import { teamCodeFile } from './teamCode.ts';

/** Numbers that the app takes for real ones. */
const PEOPLE = [
  { name: '', number: '6 71 23 45 67' },
  { name: 'two.', number: '6 71 23 45 68' },
  { name: 'three.', number: '6 71 23 45 69' },
];

/** What whoever started the backend needs to know. Without a test code, sign-in codes come by SMS. */
export function welcome({ url, data, testCode }: { url: string; data: string; testCode?: string }): string {
  // Browsers keep passkeys for names only.
  const { host, hostname, origin } = new URL(url.replace('127.0.0.1', 'localhost'));
  const lines = [`Open ${origin} in a browser.`];
  if (testCode && hostname === 'localhost') {
    // A browser finds every name below localhost on this machine, and keeps apart what belongs to each.
    const people = PEOPLE.map(({ name, number }) => `  ${`http://${name}${host}`.padEnd(30)} ${number}`);
    lines[0] = `Open an address in a browser, choose Cameroon (+237), and sign in with its number and the code ${testCode}:`;
    lines.push('', ...people, '', 'Each address is one person, who stays signed in there.');
  } else if (testCode) {
    lines.push(`Sign in with your phone number and the code ${testCode}. A second person needs another browser.`);
  }
  lines.push(`The service's team works at ${origin}/admin. The code that opens it once is in ${teamCodeFile(data)}`);
  lines.push(`Ctrl-C ends it; your data stay in ${data}`);
  return ['', ...lines, ''].map((line) => line && `  ${line}`).join('\n');
}
