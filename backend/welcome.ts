import { teamCodeFile } from './teamCode.ts';

/** Phone numbers that the app accepts as real ones. */
const PEOPLE = [
  { name: '', number: '6 71 23 45 67' },
  { name: 'two.', number: '6 71 23 45 68' },
  { name: 'three.', number: '6 71 23 45 69' },
];

/** Instructions for whoever started the backend. Without a test code, sign-in codes come by SMS. */
export function welcome({ url, data, testCode }: { url: string; data: string; testCode?: string }): string {
  // Browsers store passkeys only for host names, not for IP addresses.
  const { host, hostname, origin } = new URL(url.replace('127.0.0.1', 'localhost'));
  const lines = [`Open ${origin} in a browser.`];
  if (testCode && hostname === 'localhost') {
    // Browsers resolve every name below localhost to this machine, and store data for each name separately.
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
