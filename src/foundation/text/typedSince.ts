/**
 * What stays in a field that the user could edit while its text was being sent. If the user changed the sent part
 * itself, the whole text stays, so that nothing typed gets lost.
 */
export const typedSince = (now: string, sent: string): string =>
  now.startsWith(sent) ? now.slice(sent.length).trimStart() : now;
