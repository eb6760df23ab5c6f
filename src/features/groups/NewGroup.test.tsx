import { act, cleanup, configure, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { router } from 'expo-router';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { Text } from 'react-native';
import * as alerts from '@/foundation/alerts';
import { chatDetails, createGroup, leaveGroup, myChats, startChat } from '@/messaging/chatService';
import { signOut } from '@/session/signOut';
import { OpenedPages } from '@/shell/OpenedPages';
import { appOf, signIn } from '../../../tests/support/testApp';
import { type Person, person, textOf } from '../../../tests/support/testPeople';
import { network, until } from '../../../tests/support/testPhone';
import CommunitiesRoute from '../../screens/communities';
import NewGroupRoute from '../../screens/new-group';

configure({ asyncUtilTimeout: 10_000 });

const app = appOf({
  'new-group': NewGroupRoute,
  'chat/[id]': () => (
    <>
      <OpenedPages />
      <Text>A chat</Text>
    </>
  ),
  'community/[id]': () => null,
  communities: () => <CommunitiesRoute />,
  chats: () => <Text>The chats</Text>,
});

const field = (label: string) => screen.findByLabelText<HTMLInputElement>(label);
const type = async (label: string, value: string) => {
  const input = await field(label);
  await act(async () => void fireEvent.change(input, { target: { value } }));
};
const tap = async (role: 'button' | 'checkbox', name: string | RegExp) => {
  const target = await screen.findByRole(role, { name });
  await act(async () => void fireEvent.click(target));
};

let people: Person[];
beforeEach(async () => {
  people = await Promise.all(['Élise', 'Ben', 'Zoé'].map((name) => person(name, { withKeys: name === 'Ben' })));
  await signIn();
  const chats = await Promise.all(people.map(({ id }) => startChat(id)));
  // People only see the number of a user who has written to them.
  await people[1]!.messages.sendMessage(textOf(chats[1]!, 'Hi'));
});
afterEach(async () => {
  network.disturb();
  await act(signOut);
  cleanup();
  jest.restoreAllMocks();
});

test('Tapping twice or again after a failure creates one group, and nothing that was entered is lost', async () => {
  render(<ExpoRoot context={app} location="/new-group" />);
  await tap('checkbox', /Zoé/);
  await tap('checkbox', /Ben/);
  await type('Search by name', ' ELI');
  await waitFor(() => expect(screen.getAllByRole('checkbox')).toHaveLength(1));
  await tap('checkbox', /Élise/);
  await type('Search by name', people[1]!.phone.slice(4).replace(/(..)/g, '$1 '));
  await tap('checkbox', /Ben/);
  await screen.findByText('2 selected');
  await tap('button', 'Next');
  await type('Group name', ` ${'Famille '.repeat(9)}`);
  expect((await field('Group name')).value).toHaveLength(60);
  await type('Group name', `${'x'.repeat(59)}😀`);
  expect((await field('Group name')).value).toBe('x'.repeat(59));

  network.disturb((address) => (address.includes('create_group') ? 'unsent' : undefined));
  await tap('button', 'Create group');
  await screen.findByText("Couldn't create the group. Check your internet and try again.");
  await type('Group name', ' Famille ');
  // The backend creates the group, but only its response is lost.
  network.disturb((address) => (address.includes('create_group') ? 'unanswered' : undefined));
  await tap('button', 'Create group');
  await screen.findByText("Couldn't create the group. Check your internet and try again.");
  network.disturb();
  const button = screen.getByRole('button', { name: 'Create group' });
  await act(async () => {
    fireEvent.click(button);
    fireEvent.click(button);
  });
  await waitFor(() => expect(window.location.pathname).toMatch(/^\/chat\//));
  const groups = (await myChats()).filter((row) => row.is_group);
  expect(groups.map(({ conversation_id, title }) => [`/chat/${conversation_id}`, title])).toEqual([
    [window.location.pathname, 'Famille'],
  ]);
  const { members } = (await chatDetails(groups[0]!.conversation_id))!;
  expect(members.map(({ name }) => name).sort()).toEqual(['Awa', 'Zoé', 'Élise']);
});

test.each([
  [
    'group',
    async () => {
      render(<ExpoRoot context={app} location="/new-group" />);
      await tap('checkbox', /Zoé/);
      await tap('button', 'Next');
      await type('Group name', 'Famille');
      await tap('button', 'Create group');
    },
  ],
  [
    'community',
    async () => {
      render(<ExpoRoot context={app} location="/communities" />);
      await tap('button', 'New community');
      await type('Community name', 'Famille');
      await tap('button', 'Create');
    },
  ],
])(
  'A %s whose response was lost is created once, also after its form was closed; once it was seen, another may follow',
  async (_, create) => {
    const made = async () => (await myChats()).filter((row) => row.is_group).length;
    const isOpen = () => waitFor(() => expect(window.location.pathname).toMatch(/^\/(chat|community)\//));
    const loseResponse = async () => {
      const before = await made();
      network.disturb((address) => (address.includes('/rpc/create_') ? 'unanswered' : undefined));
      await create();
      await act(() => until(async () => (await made()) > before));
      cleanup();
      network.disturb();
    };
    await loseResponse();
    await create();
    await isOpen();
    expect(await made()).toBe(1);
    cleanup();

    await loseResponse();
    const newest = (await myChats()).find((row) => row.is_group)!.conversation_id;
    render(<ExpoRoot context={app} location={`/chat/${newest}`} />);
    await screen.findByText('A chat');
    cleanup();
    await create();
    await isOpen();
    expect(await made()).toBe(3);
    cleanup();

    // Somebody else owns a group that the user has left.
    await loseResponse();
    await leaveGroup((await myChats()).find((row) => row.is_group)!.conversation_id);
    await create();
    await isOpen();
    expect(await made()).toBe(4);
  },
);

test('A user who leaves before the group is created stays on the screen they went to', async () => {
  render(<ExpoRoot context={app} location="/new-group" />);
  await tap('checkbox', /Zoé/);
  await tap('button', 'Next');
  await type('Group name', 'Famille');
  fireEvent.click(screen.getByRole('button', { name: 'Create group' }));
  act(() => router.replace('/chats'));
  await act(async () => {
    await until(async () => (await myChats()).some((row) => row.is_group));
    await myChats();
  });
  screen.getByText('The chats');
});

test('Adding members tells how many people could not be added because of their privacy settings', async () => {
  const [elise, ben] = people as [Person, Person];
  const conv = await createGroup('Famille', [elise.id]);
  await ben.chats.updateMySettings(ben.id, { privacy_groups: 'nobody' });
  const alert = jest.spyOn(alerts, 'showAlert').mockImplementation(() => {});
  render(<ExpoRoot context={app} location={`/new-group?add=${conv}&exclude=${elise.id}`} />);
  await tap('checkbox', /Zoé/);
  await tap('checkbox', /Ben/);
  expect(screen.queryByRole('checkbox', { name: /Élise/ })).toBeNull();
  await tap('button', 'Add members');
  await screen.findByText('The chats');
  expect(alert).toHaveBeenCalledWith('', "1 person couldn't be added because of their privacy settings.");
  const { members } = (await chatDetails(conv))!;
  expect(members.map(({ name }) => name).sort()).toEqual(['Awa', 'Zoé', 'Élise']);
  cleanup();

  // A new group also names them.
  render(<ExpoRoot context={app} location="/new-group" />);
  await tap('checkbox', /Zoé/);
  await tap('checkbox', /Ben/);
  await tap('button', 'Next');
  await type('Group name', 'Chorale');
  await tap('button', 'Create group');
  await waitFor(() =>
    expect(alert).toHaveBeenLastCalledWith('Ben', "1 person couldn't be added because of their privacy settings."),
  );
});
