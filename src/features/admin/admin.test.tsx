import { act, cleanup, configure, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { type Href, router, Stack } from 'expo-router';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import * as alerts from '@/foundation/alerts';
import { supabase } from '@/foundation/backend/backend';
import { session } from '@/session/sessionState';
import { signOut } from '@/session/signOut';
import { appOf, signIn } from '../../../tests/support/testApp';
import { network } from '../../../tests/support/testPhone';
import { AdminAudit } from './AdminAudit';
import { BanCheck } from './notices/BanCheck';
import { NoticeBanner } from './notices/NoticeBanner';
import { AdminAnnouncements } from './publishing/AdminAnnouncements';
import { AdminReports } from './reports/AdminReports';
import { answer, press, refusal } from './testConsole';

configure({ asyncUtilTimeout: 10_000 });

afterEach(async () => {
  cleanup();
  jest.restoreAllMocks();
  network.disturb();
  await signOut();
});

const REPORT = {
  id: 'r',
  kind: 'user',
  status: 'open',
  created_at: '2026-01-01T10:00:00Z',
  reason: '',
  admin_note: '',
  target_user: 'bih',
  target_name: 'Bih',
};

test('When closing a report fails after the warning was sent, a retry does not warn the person again', async () => {
  let isClosed = false;
  const calls = answer({
    is_app_admin: () => true,
    admin_reports: () => (isClosed ? [] : [REPORT]),
    admin_report_detail: () => null,
    admin_warn_user: () => null,
    admin_report_set: () => {
      const tries = calls.filter((name) => name === 'admin_report_set').length;
      isClosed = tries > 1;
      return isClosed ? null : refusal('P0001: busy');
    },
  });
  const alert = jest.spyOn(alerts, 'showAlert').mockReturnValue();
  render(<ExpoRoot context={appOf({ reports: () => <AdminReports /> })} location="/reports" />);
  await press('button', 'Send a warning');
  expect(screen.getByText('A note is required.')).toBeTruthy();
  fireEvent.change(screen.getByRole('textbox', { name: 'Message to the person' }), { target: { value: ' stop ' } });
  await press('button', 'Send a warning');
  await waitFor(() => expect(alert).toHaveBeenCalledWith('', "That didn't work: busy"));
  await press('button', 'Send a warning');
  await screen.findByText('Nothing here.');
  expect(calls.filter((name) => name === 'admin_warn_user')).toHaveLength(1);
});

test.each([
  ['Suspend account', 'admin_ban_user', REPORT],
  ['Remove the channel', 'admin_channel_remove', { ...REPORT, kind: 'channel', channel_id: 'c', channel_name: 'News' }],
])('"%s" does nothing if another admin has just closed the report', async (label, call, report) => {
  let isClosed = false;
  const calls = answer({
    is_app_admin: () => true,
    admin_reports: () => (isClosed ? [] : [report]),
    admin_report_detail: () => null,
    [call]: () => null,
    admin_report_set: () => null,
  });
  const alert = jest.spyOn(alerts, 'showAlert').mockReturnValue();
  render(<ExpoRoot context={appOf({ reports: () => <AdminReports /> })} location="/reports" />);
  await press('button', label);
  fireEvent.change(screen.getByRole('textbox', { name: /^Reason/ }), { target: { value: 'fraud' } });
  isClosed = true;
  await press('button', label);
  await screen.findByText('Nothing here.');
  expect(alert).toHaveBeenCalledWith('', "That didn't work: somebody has already handled this report");
  expect(calls).not.toContain(call);
});

test('The journal shows the last of the searches that were made while a name was typed', async () => {
  const search = (id: string, q: string, time: string) => ({
    id,
    admin_name: 'Awa',
    action: 'user_search',
    target_name: '',
    target_id: null,
    target_kind: null,
    details: { q },
    created_at: `2026-01-01T10:${time}Z`,
  });
  const entries = [search('d', 'Bihina', '30:04'), search('c', 'Bihi', '30:02'), search('b', 'Bi', '30:00')];
  answer({ is_app_admin: () => true, admin_audit_list: () => [...entries, search('a', 'B', '10:00')] });
  render(<ExpoRoot context={appOf({ audit: () => <AdminAudit /> })} location="/audit" />);
  await screen.findByText('Bihina');
  expect(['Bihi', 'Bi', 'B'].map((q) => !!screen.queryByText(q))).toEqual([false, false, true]);
});

test('Late rows of an earlier filter never mix with the rows on the screen', async () => {
  const rows = (count: number, name: string) =>
    Array.from({ length: count }, (_, at) => ({
      id: `${name}${at}`,
      kind: 'channel',
      status: 'open',
      reason: 'spam',
      admin_note: '',
      created_at: `2026-01-01T10:00:00.${100 + at}Z`,
      channel_name: name,
    }));
  const waiting: ((rows: unknown) => void)[] = [];
  const asked: { want_status: string; before: string | null }[] = [];
  answer({ is_app_admin: () => true });
  const { fetch } = globalThis;
  globalThis.fetch = async (input, init) => {
    if (!String(input).endsWith('/rpc/admin_reports')) return fetch(input, init);
    asked.push(JSON.parse(String(init?.body)));
    return Response.json(await new Promise((resolve) => void waiting.push(resolve)));
  };
  try {
    render(<ExpoRoot context={appOf({ reports: () => <AdminReports /> })} location="/reports" />);
    await waitFor(() => expect(asked).toHaveLength(1));
    await act(async () => waiting[0]!(rows(30, 'First')));
    await press('button', 'Show more');
    // Rows with the same time come together, so a page can be longer than asked.
    await act(async () => waiting[1]!(rows(31, 'Next')));
    await press('button', 'Show more');
    await press('radio', 'All');
    await act(async () => waiting[3]!(rows(2, 'Second')));
    await act(async () => waiting[2]!(rows(30, 'Late')));
    expect((await screen.findAllByText(/^(First|Next|Second|Late)/)).map(({ textContent }) => textContent)).toEqual([
      'Second',
      'Second',
    ]);
    expect(screen.queryByRole('button', { name: 'Show more' })).toBeNull();
    expect(asked.slice(0, 4).map(({ want_status, before }) => [want_status, before])).toEqual([
      ['open', null],
      ['open', '2026-01-01T10:00:00.129Z'],
      ['open', '2026-01-01T10:00:00.130Z'],
      ['all', null],
    ]);
  } finally {
    globalThis.fetch = fetch;
  }
});

test('A page hides while the role check fails, and keeps its unsaved text', async () => {
  let isTeam = true;
  answer({ is_app_admin: () => (isTeam ? true : refusal('away')), admin_announcements: () => [] });
  const context = appOf({
    'team/_layout': () => <Stack />,
    'team/news': () => <AdminAnnouncements />,
    'team/other': () => null,
  });
  render(<ExpoRoot context={context} location="/team/news" />);
  const title = () => screen.findByRole<HTMLInputElement>('textbox', { name: 'Title (short)' });
  fireEvent.change(await title(), { target: { value: 'Water' } });
  const leaveAndReturn = async () => {
    await act(async () => router.push('/team/other' as Href));
    await act(async () => router.back());
  };
  isTeam = false;
  await leaveAndReturn();
  await screen.findByText('This part is for the Ruzuvavi team only.');
  expect(screen.queryByRole('textbox')).toBeNull();
  isTeam = true;
  await leaveAndReturn();
  expect((await title()).value).toBe('Water');
});

test('Warnings come before the announcement, and closed ones do not come back', async () => {
  await signIn();
  const seen = answer({
    my_notices: () => ({
      warnings: ['One', 'Two'].map((message) => ({ id: message, message })),
      announcement: { id: 'a', title: 'News', body: 'Three' },
    }),
    notice_seen: () => null,
  });
  const app = () => render(<ExpoRoot context={appOf({ chats: NoticeBanner })} location="/chats" />);
  const shown = async (text: string) => {
    await screen.findByText(text);
    expect(screen.getAllByRole('alert')).toHaveLength(1);
  };
  app();
  for (const text of ['One', 'Two', 'Three']) {
    await shown(text);
    await press('button', 'Close');
  }
  expect(screen.queryByRole('alert')).toBeNull();
  expect(seen.filter((name) => name === 'notice_seen')).toHaveLength(2);
  cleanup();
  answer({ my_notices: () => ({ warnings: [], announcement: { id: 'a', title: 'News', body: 'Three' } }) });
  app();
  await act(async () => {});
  cleanup();
  answer({ my_notices: () => ({ warnings: [], announcement: { id: 'b', title: 'More', body: 'Four' } }) });
  app();
  await shown('Four');
});

test('The first refused request tells a suspended user the reason and signs them out', async () => {
  await signIn();
  const alert = jest.spyOn(alerts, 'showAlert').mockReturnValue();
  let status: unknown = { reason: null };
  let refuse = () => refusal('suspended');
  const calls = answer({ my_ban_status: () => status, my_communities: () => refuse() });
  render(<ExpoRoot context={appOf({ chats: BanCheck })} location="/chats" />);
  await waitFor(() => expect(session.get().user).toBeTruthy());
  const refused = async () => {
    const before = calls.length;
    await act(async () => void (await supabase.rpc('my_communities')));
    await waitFor(() => expect(calls.length).toBe(before + 2));
  };
  await refused();
  expect([alert.mock.calls.length, !!session.get().user]).toEqual([0, true]);
  // The reason may be empty, and edge functions report the suspension in another format.
  status = { reason: '' };
  refuse = () => Response.json({ error: 'suspended' }, { status: 403 });
  await refused();
  await waitFor(() => expect(alert).toHaveBeenCalledTimes(1));
  expect(alert.mock.calls[0]![0]).toBe('Account suspended');
  await waitFor(() => expect(session.get().user).toBeNull());
});
