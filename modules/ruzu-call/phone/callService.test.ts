import { type ServiceFacts, serviceTypes } from './callService';

const facts: ServiceFacts = { isRunning: false, isInFront: true, video: false, microphone: true, camera: true };

test.each<[string, Partial<ServiceFacts>, unknown]>([
  ['A voice call needs the microphone alone', {}, ['microphone']],
  ['A video call films', { video: true }, ['microphone', 'camera']],
  ['Not without the permission', { video: true, camera: false }, ['microphone']],
  ['With neither there is no service', { microphone: false, camera: false }, 'none'],
  ['None starts behind another app', { isInFront: false }, 'none'],
  ['One that runs there goes on as it is', { isInFront: false, isRunning: true, video: true }, 'keep'],
])('%s', (_, more, types) => {
  expect(serviceTypes({ ...facts, ...more })).toEqual(types);
});
