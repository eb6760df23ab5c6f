/** Numbers that the app takes for real ones. */
const PEOPLE = [
  { name: '', number: '6 71 23 45 67' },
  { name: 'two.', number: '6 71 23 45 68' },
  { name: 'three.', number: '6 71 23 45 69' },
];

/** What whoever started the backend needs to know. Without a test code, codes come by SMS. */
export function welcome({ url, data, testCode }: { url: string; data: string; testCode?: string }): string {
  // Browsers keep passkeys for names only.
  const address = new URL(url.replace('127.0.0.1', 'localhost'));
  const isHere = address.hostname === 'localhost';
  const lines = [`Open ${address.origin} in a browser.`];
  if (testCode && isHere) {
    // A browser keeps apart what belongs to different names, and finds every name below localhost on this machine.
    const rows = PEOPLE.map(({ name, number }) => `  http://${name}${address.host}`.padEnd(34) + number);
    lines.push(
      `Sign in with a number of Cameroon (+237) and the code ${testCode}. Each person has an address of their own, where`,
      'they stay signed in:',
      ...rows,
      'Any other word before ".localhost" is one more person, who needs one more number.',
    );
  } else if (testCode) {
    lines.push(
      `Sign in with your number and the code ${testCode}. Each further person needs another browser and number.`,
    );
  }
  lines.push(`Ctrl-C ends it; your data stay in ${data}`);
  return `\n${lines.map((line) => `  ${line}`).join('\n')}\n`;
}
