/** What locked messages say, once they were opened, so that drawing or sorting a page again opens nothing. */

export interface Content {
  /** The text of the message, and all that goes with it. */
  b: string;
  m: Record<string, unknown>;
}

const MOST_KEPT = 2000;
const opened = new Map<string, Content | 'fail'>();

/** An edited message has another name and is opened anew. */
export const bodyName = (message: { id: string; edited_at?: string | null; body: string }): string =>
  `${message.id}|${message.edited_at ?? ''}|${message.body.length}`;

export const openedBody = (name: string): Content | 'fail' | undefined => opened.get(name);

export function rememberBody(name: string, content: Content | 'fail'): void {
  opened.delete(name);
  opened.set(name, content);
  if (opened.size > MOST_KEPT) opened.delete(opened.keys().next().value!);
}

/** After the ring changed, what did not open may open now. */
export const forgetOpenedBodies = (): void => opened.clear();
