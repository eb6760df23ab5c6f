// Gestures need no root in the browser, so the gesture library can load on first use.
export { View as GestureRoot } from 'react-native';
