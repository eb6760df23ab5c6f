import { files } from '@/platform/files';
import { canSendStatus, statusCopy } from './statusCopies';

const inCache = (name: string) => `${files.cacheFolder}/${name}`;

test.each([
  ['a text', { sk: 'text', stx: 'Hello' }, true],
  ['a downloaded photo', { sk: 'image', su: inCache('a.jpg'), stx: '' }, true],
  ['a photo that is not downloaded, with its caption', { sk: 'image', su: '', stx: 'Sunset' }, false],
  ['a file outside the cache', { sk: 'image', su: `${files.documentFolder}/keys.txt` }, false],
  ['a path that leaves the cache', { sk: 'image', su: inCache('../documents/keys.txt') }, false],
  ['an encoded path that leaves the cache', { sk: 'image', su: inCache('%2e%2e/documents/keys.txt') }, false],
  ['an unknown kind', { sk: 'money', stx: '100' }, false],
])('Whether the user can forward %s', (_, share, isSent) => {
  expect(canSendStatus(share)).toBe(isSent);
});

test('A voice status arrives as a voice note with its length, a video with its preview image', () => {
  const how = { id: 'new', at: 0, thumb: inCache('still.jpg') };
  const share = { su: inCache('a'), stx: 'Listen', sw: '0', sh: '1e12', sms: '4200.4' };
  const common = { id: 'new', conversation_id: 'work', created_at: '1970-01-01T00:00:00.000Z', duration_ms: 4200 };
  expect(statusCopy({ ...share, sk: 'voice' }, 'work', how)).toEqual({
    ...common,
    kind: 'voice',
    body: '',
    width: null,
    height: null,
    localUri: share.su,
  });
  expect(statusCopy({ ...share, sk: 'video', sw: '640', sh: '360' }, 'work', how)).toEqual({
    ...common,
    kind: 'video',
    body: 'Listen',
    width: 640,
    height: 360,
    localUri: share.su,
    localThumb: how.thumb,
  });
});
