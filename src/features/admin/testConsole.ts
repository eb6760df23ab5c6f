/** Test helpers for the admin console: user actions and mocked procedures. */
import { act, fireEvent, screen } from '@testing-library/react';
import { network } from '../../../tests/support/testPhone';

export const press = async (role: string, name: string | RegExp) => {
  const found = (await screen.findAllByRole(role, { name })).at(-1)!;
  await act(async () => void fireEvent.click(found));
};

/** Mocks these procedures. Other requests reach the real backend. Returns the names of the calls as they happen. */
export function answer(procedures: Record<string, () => unknown>): string[] {
  const calls: string[] = [];
  network.disturb((address) => {
    const name = address.split('/rpc/')[1];
    const make = name && procedures[name];
    if (!make) return undefined;
    calls.push(name);
    const answer = make();
    return answer instanceof Response ? answer : Response.json(answer);
  });
  return calls;
}
export const refusal = (message: string) => Response.json({ message }, { status: 403 });
