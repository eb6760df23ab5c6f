// Gestures need no root in the browser, so their library can load with the first one.
export { View as GestureRoot } from 'react-native';
