/**
 * What stays in a field that could be used while its text was being sent. Whoever changed what was sent itself keeps all of it:
 * nothing that was typed gets lost.
 */
export const typedSince = (now: string, sent: string): string =>
  now.startsWith(sent) ? now.slice(sent.length).trimStart() : now;
