/**
 * Shows a mini app's page in a sandboxed iframe. A partner's page posts its messages to `parent` and receives each
 * response as a message `{ id, result }`.
 */
import { useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { colors } from '@/foundation/ui/theme';
import { fontRules } from './fontRules';
import type { PageFrameProps } from './PageFrame';
import { PHONE_BRIDGE } from './phoneBridge';

const whole = (html: string, fonts: string) =>
  html.replace('<style>', () => `<style>${fonts}`).replace('<script>', () => `${PHONE_BRIDGE}<script>`);

export function PageFrame({ source, title, onMessage, ref }: PageFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const [isLoaded, setLoaded] = useState(false);
  const [fonts, setFonts] = useState<string>();
  const isBuiltIn = 'html' in source;
  // Sandboxed pages without an origin report their origin as "null".
  const origin = isBuiltIn ? 'null' : new URL(source.url).origin;
  useImperativeHandle(
    ref,
    () => ({
      reply: (id, result) =>
        frame.current?.contentWindow?.postMessage({ id, result: result ?? null }, origin === 'null' ? '*' : origin),
    }),
    [origin],
  );
  // A layout effect, so that the listener exists before the page posts its first message.
  useLayoutEffect(() => {
    const hear = ({ source: from, origin: at, data }: MessageEvent) => {
      // The frame keeps its window after navigating to another host, so the origin must match too.
      if (from === frame.current?.contentWindow && at === origin) onMessage(data);
    };
    addEventListener('message', hear);
    return () => removeEventListener('message', hear);
  }, [origin, onMessage]);
  useEffect(() => {
    if (isBuiltIn) fontRules().then(setFonts);
  }, [isBuiltIn]);
  let content: { src: string } | { srcDoc: string } | undefined;
  if (!isBuiltIn) content = { src: source.url };
  else if (fonts !== undefined) content = { srcDoc: whole(source.html, fonts) };
  // A page on this app's own origin could read the app's storage, so such a page loses its origin.
  const keepsOrigin = !isBuiltIn && origin !== location.origin;
  return (
    <View style={styles.page}>
      {content && (
        <iframe
          ref={frame}
          title={title}
          sandbox={`allow-scripts allow-forms${keepsOrigin ? ' allow-same-origin' : ''}`}
          {...content}
          onLoad={() => setLoaded(true)}
          style={{ flex: 1, width: '100%', border: 0 }}
        />
      )}
      {!isLoaded && (
        <View style={styles.loading}>
          <ActivityIndicator color={colors.primary} />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.ground },
  loading: { ...StyleSheet.absoluteFill, justifyContent: 'center', backgroundColor: colors.ground },
});
