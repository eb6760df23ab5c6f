/*
 * Tests which service types a call gets, starting from a voice call in front with both
 * permissions, where each row overrides only the facts it is about.
 */
import { type ServiceFacts, serviceTypes } from './callService';

const facts: ServiceFacts = { isRunning: false, isInFront: true, video: false, microphone: true, camera: true };

// In the last row, video would add the camera in front; in the background, isRunning alone
// decides.
test.each<[string, Partial<ServiceFacts>, unknown]>([
  ['A voice call only uses the microphone', {}, ['microphone']],
  ['A video call also uses the camera', { video: true }, ['microphone', 'camera']],
  ['But not without the permission', { video: true, camera: false }, ['microphone']],
  ['Without any permission no service starts', { microphone: false, camera: false }, 'none'],
  ['No service starts in the background', { isInFront: false }, 'none'],
  ['A service that runs in the background stays unchanged', { isInFront: false, isRunning: true, video: true }, 'keep'],
])('%s', (_, more, types) => {
  expect(serviceTypes({ ...facts, ...more })).toEqual(types);
});
