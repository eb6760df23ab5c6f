/**
 * A phone for tests, with its own storage. It can start all layers of the app below the screens repeatedly, against the
 * real backend. All phones of a test share one network.
 */
export type App = {
  account: typeof import('@/foundation/stores/account');
  backend: typeof import('@/foundation/backend/backend');
  code: typeof import('@/session/codeSignIn');
  passwords: typeof import('@/session/phoneAccounts');
  profile: typeof import('@/session/ownProfile');
  state: typeof import('@/session/sessionState');
  signOut: typeof import('@/session/signOut');
  startUp: typeof import('@/session/startUp');
  steps: typeof import('@/foundation/stores/signOutSteps');
};

// Deriving keys from passwords is slow on purpose.
jest.setTimeout(30_000);

const realFetch = globalThis.fetch;
type Fate = Response | 'unsent' | 'unanswered' | undefined;
let fateOf: (address: string) => Fate = () => undefined;

globalThis.fetch = async (input, init) => {
  const fate = navigator.onLine ? fateOf(String(input)) : 'unsent';
  if (fate instanceof Response) return fate.clone();
  if (fate === 'unsent') throw new TypeError('Failed to fetch');
  const answer = await realFetch(input, init);
  if (fate === 'unanswered') throw new TypeError('Failed to fetch');
  return answer;
};

export const network = {
  /** Takes all phones offline or online. */
  setOnline(online: boolean) {
    Object.defineProperty(navigator, 'onLine', { value: online, configurable: true });
    window.dispatchEvent(new Event(online ? 'online' : 'offline'));
  },
  /** Sets the result of each request from now on. Without an argument all requests work again. */
  disturb(how: typeof fateOf = () => undefined) {
    fateOf = how;
  },
};

function isolated<T>(load: () => T): T {
  let loaded!: T;
  jest.isolateModules(() => {
    loaded = load();
  });
  return loaded;
}

const phones: TestPhone[] = [];

export class TestPhone {
  constructor() {
    phones.push(this);
  }

  private readonly storage = isolated(() => ({
    '@/platform/browserFiles': jest.requireActual('@/platform/browserFiles'),
    '@/platform/keyValue': jest.requireActual('@/platform/keyValue'),
    '@/platform/secureItems': jest.requireActual('@/platform/secureItems'),
  }));
  private stop = () => {};

  /** Starts the app and ends the previous run. `load` requires further modules of the app. */
  start<More extends object>(load: () => More = () => ({}) as More): App & More {
    this.stop();
    const app = isolated<App & More>(() => {
      for (const [name, loaded] of Object.entries(this.storage)) jest.doMock(name, () => loaded);
      const backend = require('@/foundation/backend/backend');
      // Accessing `auth` creates the client. It must happen here, while this phone's storage is mocked.
      void backend.supabase.auth;
      return {
        account: require('@/foundation/stores/account'),
        backend,
        code: require('@/session/codeSignIn'),
        passwords: require('@/session/phoneAccounts'),
        profile: require('@/session/ownProfile'),
        state: require('@/session/sessionState'),
        signOut: require('@/session/signOut'),
        startUp: require('@/session/startUp'),
        steps: require('@/foundation/stores/signOutSteps'),
        ...load(),
      };
    });
    // Otherwise modules that the test loads later would use this phone's storage, and all later phones would share it.
    for (const name of Object.keys(this.storage)) jest.dontMock(name);
    const stopSession = app.startUp.startSession();
    this.stop = () => {
      stopSession();
      app.backend.supabase.auth.dispose();
    };
    return app;
  }

  get keyValue(): typeof import('@/platform/keyValue').keyValue {
    return this.storage['@/platform/keyValue'].keyValue;
  }

  end() {
    this.stop();
  }
}

afterEach(() => {
  network.setOnline(true);
  network.disturb();
  for (const phone of phones.splice(0)) phone.end();
});

/** Waits until `look` returns a truthy value. */
export async function until<T>(look: () => T | Promise<T>): Promise<Exclude<T, null | undefined | false>> {
  for (let tries = 0; ; tries++) {
    const seen = await look();
    if (seen) return seen as Exclude<T, null | undefined | false>;
    if (tries > 2000) throw new Error(`Never happened: ${look}`);
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
}

/**
 * Test files share a backend. Each worker has its own numbers, and runs its files one after the other: the next file
 * begins behind the numbers of the one before, which can create accounts in quick succession.
 */
let numbers = (Number(process.env.JEST_WORKER_ID) % 10) * 1e6 + (Date.now() % 1e6);
export const newPhoneNumber = () => `+2376${70_000_000 + numbers++}`;

export const TEST_CODE = '123456';

/** Creates a new account on this phone. */
export async function signUp(app: App, name = 'Awa') {
  await app.code.requestCode(newPhoneNumber());
  expect(await app.code.verifyCode(TEST_CODE)).toBe('needsProfile');
  expect(await app.profile.saveProfile(name)).toBe(true);
  return app.state.session.get().user!;
}

/** Simulates a computer that waits to be linked. Returns the code that it shows. */
export async function startLink(app: App): Promise<string> {
  const code = Array.from({ length: 32 }, () => 'abcdefgh'[Math.floor(Math.random() * 8)]).join('');
  const pub = `BA${'A'.repeat(85)}=`;
  const { error } = await app.backend.supabase.rpc('link_start', { code, pub, device_name: 'Chrome' });
  expect(error).toBeNull();
  return code;
}

/**
 * A response of the code service as if SMS were on, with a token for the account of `app`. Test mode returns no such
 * token.
 */
export async function smsAnswer(app: App): Promise<Response> {
  const code = await startLink(app);
  const { data } = await app.backend.supabase.functions.invoke('ruzu-link', { body: { code } });
  return Response.json({ mode: 'sms', ...data });
}

/** Signs another phone in to the account of `from`, which ends its session. `newPassword`: what happens to that request. */
export async function signInBySms(app: App, from: App, newPassword?: Fate) {
  const answer = await smsAnswer(from);
  network.disturb((address) =>
    address.includes('ruzu-otp') ? answer : address.endsWith('/user') ? newPassword : undefined,
  );
  await app.code.requestCode(from.state.session.get().user!.phone);
  expect(await app.code.verifyCode('111111')).toBe('ok');
  network.disturb();
}
