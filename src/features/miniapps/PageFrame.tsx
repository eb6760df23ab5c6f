/** Shows a mini app's page in a web view, isolated from the app. */
import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { WebView } from 'react-native-webview';
import { openPage } from '@/bubbles/openPage';
import { colors } from '@/foundation/ui/theme';
import { classifyLink, type PageSource } from './source';

export interface PageHandle {
  /** Sends the page the response to one of its messages. */
  reply: (id: number, result: unknown) => void;
}

export interface PageFrameProps {
  source: PageSource;
  title: string;
  onMessage: (data: unknown) => void;
  ref: Ref<PageHandle>;
}

export function PageFrame({ source, onMessage, ref }: PageFrameProps) {
  const view = useRef<WebView>(null);
  // A new source object would make the web view reload the page.
  const [content] = useState(() => ('html' in source ? source : { uri: source.url }));
  const [restarts, setRestarts] = useState(0);
  useImperativeHandle(
    ref,
    () => ({
      // Old web views treat U+2028 and U+2029 as line breaks, which are a syntax error inside a string.
      reply: (id, result) =>
        view.current?.injectJavaScript(
          `window.__ruzuReply(${id}, ${JSON.stringify(result ?? null).replace(/[\u2028\u2029]/g, (end) => `\\u${end.charCodeAt(0).toString(16)}`)}); true;`,
        ),
    }),
    [],
  );
  return (
    <WebView
      key={restarts}
      ref={view}
      source={content}
      // Android may end the page to free memory, such as while the user approves a payment in another app. It would stay blank,
      // and never hear of the payment.
      onRenderProcessGone={({ nativeEvent }) => !nativeEvent.didCrash && setRestarts((count) => count + 1)}
      // The web view passes URLs outside this list to other apps without asking. Allowing all lets the filter below
      // decide.
      originWhitelist={['*']}
      onShouldStartLoadWithRequest={({ url }) => {
        const way = classifyLink(source, url);
        if (way === 'outside') openPage(url);
        return way === 'inside';
      }}
      onMessage={({ nativeEvent: { url, data } }) => {
        // Third-party frames inside a partner's page can also post messages.
        if (classifyLink(source, url) === 'inside' || 'html' in source) onMessage(data);
      }}
      setSupportMultipleWindows={false}
      allowFileAccess={false}
      // By default, Android shares the location with every page once the app itself has the permission.
      geolocationEnabled={false}
      startInLoadingState
      renderLoading={() => (
        <View style={styles.loading}>
          <ActivityIndicator color={colors.primary} />
        </View>
      )}
      style={styles.page}
    />
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.ground },
  loading: { ...StyleSheet.absoluteFill, justifyContent: 'center', backgroundColor: colors.ground },
});
