/**
 * Answers the messages of a mini app's page. Pages come from partners, so whatever they send is read with care, and these six
 * methods are all that they reach of the app.
 */
import { isPaid, LEAST_PAYMENT, type MiniApp, MOST_PAYMENT, type Payment, pay } from '@/features/wallet';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { cutText } from '@/foundation/text/cutText';

export interface Host {
  app: Pick<MiniApp, 'id' | 'slug' | 'name' | 'icon'>;
  userName: () => string;
  share: (text: string) => Promise<unknown>;
  /** A page goes on running while another screen covers it. */
  isInFront: () => boolean;
  leave: () => void;
  reply: (id: number, result: unknown) => void;
}

const MAX_SHARED = 2000;
const MAX_STORED = 20_000;
const MAX_KEY = 40;
const MAX_DESCRIPTION = 80;

/** `String` would run into an object's own "toString", which a page can set to anything. */
const asText = (value: unknown): string => (value && typeof value === 'object' ? JSON.stringify(value) : String(value));
const asAmount = (value: unknown): number =>
  typeof value === 'number' || typeof value === 'string' ? Math.round(Number(value)) : Number.NaN;

const CANCELLED = { status: 'cancelled' };

type Params = Readonly<Record<string, unknown>>;

function readMessage(data: unknown): { id: number; method: string; params: Params } | null {
  try {
    const { id, method, params } = JSON.parse(data as string);
    return typeof id === 'number' && typeof method === 'string' ? { id, method, params: params ?? {} } : null;
  } catch {
    return null;
  }
}

/** Gives the function that takes the page's messages. */
export function createBridge({ app, userName, share, isInFront, leave, reply }: Host): (data: unknown) => void {
  const prefOf = (key: unknown) =>
    `mini.${app.slug}.${asText(key)
      .replace(/[^\w-]/g, '')
      .slice(0, MAX_KEY)}`;
  let hasLeft = false;
  let leavesAfterPaying = false;
  let isPaying = false;
  /**
   * The payments whose end the page has yet to hear, by the id of their message. A page that is loaded anew counts its messages
   * from the start again: it must not take an old payment for the one that it asks for under the same id.
   */
  const unanswered = new Map<number, object>();

  function close(): void {
    // The sheet belongs to this page: it isn't left alone with a question whose asker is gone.
    if (isPaying) leavesAfterPaying = true;
    else if (isInFront()) {
      hasLeft = true;
      leave();
    }
  }

  function askForMoney(id: number, params: Params): void {
    const amount = asAmount(params.amount);
    const description = cutText(asText(params.description ?? ''), MAX_DESCRIPTION);
    const name = `${app.icon} ${app.name}`.trim();
    let isPending = false;
    const answer = (payment: Payment | null) => {
      if (unanswered.get(id) !== answer) return;
      unanswered.delete(id);
      const done = payment && isPaid(payment);
      reply(id, done ? { status: 'completed', test: payment.test, paymentId: payment.id } : CANCELLED);
    };

    const isAsked =
      amount >= LEAST_PAYMENT &&
      amount <= MOST_PAYMENT &&
      isInFront() &&
      pay({
        kind: 'miniapp',
        amount,
        app: app.id,
        details: { description },
        title: description ? `${name} · ${description}` : name,
        to: app.name,
        onDone: answer,
        onPending(ended) {
          isPending = true;
          ended.then(answer);
        },
        onClose() {
          isPaying = false;
          // Money that is still on its way is not "cancelled": the page hears how it ends.
          if (!isPending) answer(null);
          if (leavesAfterPaying) close();
        },
      });
    if (isAsked) {
      isPaying = true;
      unanswered.set(id, answer);
    } else reply(id, CANCELLED);
  }

  async function resultOf(method: string, params: Params): Promise<unknown> {
    switch (method) {
      case 'user':
        return { firstName: userName().split(' ')[0] };
      case 'share':
        await share(cutText(asText(params.text ?? ''), MAX_SHARED)).catch(() => {});
        return true;
      case 'storageGet':
        return readPref(prefOf(params.key), '') || null;
      case 'storageSet': {
        const value = asText(params.value ?? '');
        if (value.length > MAX_STORED) return false;
        writePref(prefOf(params.key), value);
        return true;
      }
      default:
        return null;
    }
  }

  return (data) => {
    const message = readMessage(data);
    if (!message || hasLeft) return;
    const { id, method, params } = message;
    if (method === 'close') close();
    else if (method === 'pay') askForMoney(id, params);
    else resultOf(method, params).then((result) => reply(id, result));
  };
}
