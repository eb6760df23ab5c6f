import assert from 'node:assert/strict';
import { test } from 'node:test';
import { button } from './screen.ts';
import { bubble, choose, findByNumber, openChat, send, signUp } from './steps.ts';
import { inWorld } from './world.ts';

test('edits, scheduled messages, pins and deletions reach the other person', { timeout: 240_000 }, () =>
  inWorld({}, async (world) => {
    const [{ page: awa, errors }, { page: bih }] = await Promise.all([world.phone(), world.phone()]);
    const [, number] = await Promise.all([signUp(awa, 'Awa'), signUp(bih, 'Bih')]);
    const field = awa.getByRole('textbox', { name: 'Message', exact: true });
    await findByNumber(awa, number, 'Bih');
    await send(awa, 'We meet at nine');
    await openChat(bih, 'Awa');
    await bubble(awa, 'We meet at nine', 'Read').waitFor();

    // Editing a message keeps the draft.
    await field.fill('Bring the drum');
    await choose(awa, 'We meet at nine', 'Edit');
    await button(awa, 'Save').waitFor();
    await field.fill('We meet at ten');
    await button(awa, 'Save').click();
    await bubble(bih, 'We meet at ten').waitFor();
    assert.equal(await field.inputValue(), 'Bring the drum');

    // The draft is scheduled, then sent early.
    await button(awa, 'Send').click({ delay: 1500 });
    await button(awa, /^Send later: In 1 hour/).click();
    await button(awa, 'OK').click();
    await button(awa, '1 scheduled message').click();
    await button(awa, /^Bring the drum/).click();
    await button(awa, 'Send now').click();
    await bubble(bih, 'Bring the drum').waitFor();

    await choose(bih, 'We meet at ten', 'Pin');
    await button(bih, '7 days').click();
    await button(awa, 'We meet at ten').waitFor();

    // Deleting a message also unpins it and cancels replies to it.
    await choose(bih, 'We meet at ten', 'Reply');
    await bih.getByRole('dialog').waitFor({ state: 'detached' });
    await button(bih, 'Cancel').waitFor();
    await choose(awa, 'We meet at ten', 'Delete');
    await button(awa, 'Delete for everyone').click();
    await bih.getByText('We meet at ten').first().waitFor({ state: 'detached' });
    await button(bih, 'Cancel').waitFor({ state: 'detached' });
    assert.deepEqual(errors, []);
  }),
);
