import { Redirect } from 'expo-router';

/** An address that names no screen, perhaps one of a newer version. */
export default function NotFoundRoute() {
  return <Redirect href="/" />;
}
