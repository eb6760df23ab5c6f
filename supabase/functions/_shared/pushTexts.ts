/** The few words that notifications need in the reader's language: what people write is locked and never in them. */
export type PushText = 'message' | 'signIn';

const TEXTS: Record<string, Record<PushText, string>> = {
  en: { message: 'New message', signIn: 'New sign-in to your account' },
  fr: { message: 'Nouveau message', signIn: 'Nouvelle connexion à votre compte' },
  es: { message: 'Mensaje nuevo', signIn: 'Nuevo inicio de sesión en tu cuenta' },
  pt: { message: 'Nova mensagem', signIn: 'Novo acesso à sua conta' },
  it: { message: 'Nuovo messaggio', signIn: 'Nuovo accesso al tuo account' },
  de: { message: 'Neue Nachricht', signIn: 'Neue Anmeldung bei deinem Konto' },
  nl: { message: 'Nieuw bericht', signIn: 'Nieuwe aanmelding bij je account' },
  pl: { message: 'Nowa wiadomość', signIn: 'Nowe logowanie na Twoje konto' },
  tr: { message: 'Yeni mesaj', signIn: 'Hesabında yeni oturum açıldı' },
  ru: { message: 'Новое сообщение', signIn: 'Новый вход в ваш аккаунт' },
  uk: { message: 'Нове повідомлення', signIn: 'Новий вхід у ваш обліковий запис' },
  ar: { message: 'رسالة جديدة', signIn: 'تسجيل دخول جديد إلى حسابك' },
  zh: { message: '新消息', signIn: '您的账号有新的登录' },
  ja: { message: '新しいメッセージ', signIn: 'アカウントに新しいログインがありました' },
  ko: { message: '새 메시지', signIn: '계정에 새로운 로그인이 있습니다' },
  vi: { message: 'Tin nhắn mới', signIn: 'Tài khoản của bạn vừa được đăng nhập' },
  hi: { message: 'नया संदेश', signIn: 'आपके खाते में नया साइन-इन' },
  id: { message: 'Pesan baru', signIn: 'Login baru ke akun Anda' },
  sw: { message: 'Ujumbe mpya', signIn: 'Kuingia kupya kwenye akaunti yako' },
};

export const pushText = (lang: string, text: PushText): string => (TEXTS[lang] ?? TEXTS.en!)[text];
