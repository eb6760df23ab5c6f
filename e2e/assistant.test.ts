/*
 * Tests the AI helper and on-device translation against a mock service that runs in this process
 * and records each request. The service has to listen before the world starts, because its address
 * is handed over through environment variables. Ada's page also gets a fake translator, patched
 * into the app's script. The steps share one daily quota: three answered requests come first, and
 * the last part sends many more at once to reach the limit.
 */
import assert from 'node:assert/strict';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { after, before, test } from 'node:test';
import type { Page } from 'playwright-core';
import { button, field } from './screen.ts';
import { bubble, findByNumber, leaveChat, openChat, send } from './steps.ts';
import { inWorld } from './world.ts';

/**
 * The app can keep hidden screens in the DOM, so invisible matches are left out.
 */
const text = (page: Page, words: string | RegExp) => page.getByText(words).filter({ visible: true }).first();

interface Asked {
  messages: { content: string }[];
  output_config: { format?: unknown };
}

/** A mock of the AI service. */
const ai = { asked: [] as Asked[], isDown: false };
/**
 * Picks the answer by the form of the request: JSON with three replies if an output format is
 * asked for, a summary if the content starts with "[" as a chat transcript does, and otherwise an
 * echo of the question.
 */
const service = createServer(async (req, res) => {
  const parts: Buffer[] = [];
  for await (const part of req) parts.push(part as Buffer);
  const asked = JSON.parse(Buffer.concat(parts).toString()) as Asked;
  // Requests are recorded even while the service is down, so `ai.asked` holds more entries than
  // there were answers.
  ai.asked.push(asked);
  const question = asked.messages.at(-1)!.content;
  let words = `You asked: ${question}`;
  if (asked.output_config.format) words = JSON.stringify({ replies: ['At ten then!', 'I can’t come.', 'Who else?'] });
  else if (question.startsWith('[')) words = 'They meet at the market.\n*To do*\n- Ada brings the drum';
  const answer = ai.isDown
    ? { type: 'error', error: { type: 'invalid_request_error', message: 'no' } }
    : {
        id: 'm',
        type: 'message',
        role: 'assistant',
        content: [{ type: 'text', text: words }],
        stop_reason: 'end_turn',
      };
  // A status of 400 marks the request itself as invalid, so the caller has no reason to try again.
  res.writeHead(ai.isDown ? 400 : 200, { 'content-type': 'application/json' }).end(JSON.stringify(answer));
});
before(async () => {
  // Port 0 lets the system pick a free port, which is why the address can be built only after the
  // server listens.
  await new Promise<void>((ready) => service.listen(0, '127.0.0.1', ready));
  process.env.AI_URL = `http://127.0.0.1:${(service.address() as AddressInfo).port}`;
  process.env.AI_KEY = 'a key';
});
// An open server would keep the test process alive.
after(() => service.close());

/** Mocks a phone that can translate into English but must first download French. */
async function withTranslator(page: Page): Promise<void> {
  // The script runs before the page's own code on each load, so `hasPack` starts as false again
  // after a reload.
  await page.addInitScript(() => {
    let hasPack = false;
    const companion = {
      async translate(text: string) {
        // Other texts, such as English ones, count as needing no translation.
        if (!/Demain|Samedi/.test(text)) return 'SAME';
        // The code after the colon names the missing language. The app turns this error into the
        // offer to download French.
        if (!hasPack) throw new Error('E_NEEDS_DOWNLOAD:fr');
        return text.replace('Demain au marché', 'Tomorrow at the market').replace('Samedi', 'Saturday');
      },
      async downloadTranslation() {
        hasPack = true;
        return true;
      },
    };
    Object.assign(window, { companion });
  });
  // The web version of the companion module has no translator, so this patches one into the bundle.
  await page.route(/\/entry-\w+\.js/, async (route) => {
    const response = await route.fetch();
    const script = await response.text();
    // Inserts the mock at the start of the module's object, found by its `encryptFile` entry. The
    // lookahead matches without consuming, so the rest of the script is unchanged. Entries that
    // follow in the object win over the mock's entries of the same name.
    const body = script.replace(/\{(?=encryptFile:\([^)]*\)=>\w+\('encryptFile')/, '{...globalThis.companion,');
    // Without this check, a bundle of another shape would pass through unpatched, and the test
    // would fail much later for no visible reason.
    assert.notEqual(body, script);
    await route.fulfill({ response, body });
  });
}

test('the assistant answers questions, and reads a chat only after the user agrees', { timeout: 240_000 }, () =>
  inWorld({}, async (world) => {
    const [ada, ben] = await Promise.all([world.person('Ada', { before: withTranslator }), world.person('Ben')]);
    const { page } = ada;

    // After a failure the question returns to the input field.
    await button(page, 'More').click();
    await button(page, 'Ruzu AI').click();
    const question = field(page, 'Ask Ruzu AI…');
    await question.fill('What is ndolé?');
    // The service fails from here until the flag is reset, which is after the question is back in
    // the field.
    ai.isDown = true;
    await button(page, 'Send').click();
    await text(page, /couldn't answer/).waitFor();
    await button(page, 'OK').click();
    assert.equal(await question.inputValue(), 'What is ndolé?');
    ai.isDown = false;
    // Set up after the failed attempt, so it catches the request that succeeds. The limit check at
    // the end sends this request again with its headers and body.
    const request = page.waitForRequest(/ruzu-ai/);
    await button(page, 'Send').click();
    await text(page, 'You asked: What is ndolé?').waitFor();
    assert.equal(await question.inputValue(), '');
    await button(page, 'Back').click();

    // Messages in a language without a pack are translated as soon as the pack is downloaded.
    await findByNumber(ben.page, ada.number, 'Ada');
    await send(ben.page, 'Demain au marché');
    await openChat(page, 'Ben');
    await text(page, /^To translate from Français/).waitFor();
    await button(page, 'Download').click();
    await text(page, 'Tomorrow at the market').waitFor();
    await text(page, /^Translated into English/).waitFor();
    // Editing the message must replace its translation too, now without another download.
    await bubble(ben.page, 'Demain au marché').getByText('Demain').first().click({ button: 'right' });
    await ben.page.getByRole('menuitem', { name: 'Edit', exact: true }).click();
    await button(ben.page, 'Save').waitFor();
    await field(ben.page, 'Message').fill('Samedi');
    await button(ben.page, 'Save').click();
    await text(page, 'Saturday').waitFor();

    // No chat content is sent before she agrees. She can edit a draft before sending it.
    await button(page, 'Suggest reply').click();
    await text(page, /end-to-end encrypted/).waitFor();
    // The record holds the questions to the assistant so far, and neither wording of Ben's message
    // may be in it. The translation did not go through the service either.
    assert.doesNotMatch(JSON.stringify(ai.asked), /Samedi|marché/);
    await button(page, 'Suggest replies').click();
    await button(page, 'Put in the message box: At ten then!').click();
    assert.equal(await field(page, 'Message').inputValue(), 'At ten then!');
    // The suggestion is a draft in the input field and has not been sent as a message.
    assert.equal(await bubble(page, 'At ten then!').count(), 0);
    await button(page, 'Send').click();
    await bubble(ben.page, 'At ten then!').waitFor();
    await send(page, 'Bring the drum');

    await button(page, 'More options').click();
    await button(page, 'Summarise with AI').click();
    // The three messages are Ben's edited one, the accepted reply and "Bring the drum". The edited
    // message counts once.
    await text(page, 'Summary of the last 3 messages').waitFor();
    await text(page, 'They meet at the market.').waitFor();
    // A dot does not match a line break, so each message has to stand on the line right after the
    // previous one. The transcript has the new wording, "Samedi", and ends with the latest
    // message.
    assert.match(ai.asked.at(-1)!.messages[0]!.content, /Ben: Samedi\n.*You: At ten then!\n.*You: Bring the drum$/);
    await button(page, 'Close').click();

    // The daily limit also holds for parallel requests.
    const sent = await request;
    const headers = await sent.allHeaders();
    const ask = () => fetch(sent.url(), { method: 'POST', headers: { ...headers }, body: sent.postData() });
    const statuses = (await Promise.all(Array.from({ length: 45 }, ask))).map(({ status }) => status);
    // Of 40 answers a day, three are used up: the question, the suggested replies and the summary.
    // The failed attempt does not count. So 37 of the 45 parallel requests succeed and 8 are
    // refused, even though they all arrive at once.
    assert.equal(statuses.filter((status) => status === 200).length, 40 - 3);
    await leaveChat(page);
    await button(page, 'More').click();
    await button(page, 'Ruzu AI').click();
    // The locator is looked up anew on each use, so it also works on the reopened screen.
    await question.fill('And today?');
    await button(page, 'Send').click();
    await text(page, /You have used today's AI help/).waitFor();
    await button(page, 'OK').click();
    // A refusal at the limit gives the question back, as the failure of the service did.
    assert.equal(await question.inputValue(), 'And today?');
    assert.deepEqual(ada.errors, []);
  }),
);
