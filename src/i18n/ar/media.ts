/*
 * Holds the Arabic texts for sending, editing and recording photos, videos and files. Texts with a
 * limit or a count are functions, so the numbers stay with the callers.
 */
import type { media as English } from '../en/media';

export const media: typeof English = {
  // Expects a bare number, because the sentence adds the unit itself.
  mediaVideoTooBig: (mb) =>
    `هذا الفيديو كبير جدًا ولا يمكن إرساله، حتى بعد تصغيره. الحد الأقصى ${mb} ميغابايت: جرّب فيديو أقصر.`,
  mediaVideoTooLong: (seconds) => `أقصى مدة للفيديو ${seconds} ث. قصّ هذا الفيديو في تطبيق المعرض، ثم أرسله مجددًا.`,
  // Differs from the chat version in its last words: the user is told to post the video again, not
  // to send it.
  mediaStatusVideoTooLong: (seconds) =>
    `أقصى مدة لفيديو الحالة ${seconds} ث. قصّ هذا الفيديو في تطبيق المعرض، ثم انشره مجددًا.`,
  mediaFileTooBig: (mb) => `هذا الملف كبير جدًا ولا يمكن إرساله. الحد الأقصى ${mb} ميغابايت.`,
  // Arabic nouns change their form with the number. One item has its own sentence; other counts
  // follow a colon, where the noun can stay the same for 2, 5 or 20.
  mediaSkipped: (count) =>
    count === 1
      ? 'استُبعد عنصر واحد، والعناصر الأخرى جاهزة للإرسال.'
      : `العناصر المستبعدة: ${count}. العناصر الأخرى جاهزة للإرسال.`,
  mediaTab: 'الوسائط',
  docsTab: 'المستندات',
  linksTab: 'الروابط',
  nothingShared: 'لم يُشارَك شيء هنا بعد.',
  hdQuality: 'جودة HD',
  crop: 'قص',
  rotate: 'تدوير',
  draw: 'رسم',
  addText: 'إضافة نص',
  undo: 'تراجع',
  addCaption: 'أضف تعليقًا…',
  recordVideoMessage: 'تسجيل رسالة فيديو',
  holdToRecordVideo:
    'اضغط مطولًا لتسجيل فيديو دائري، وارفع إصبعك للإرسال. اسحب إلى الأعلى للتثبيت، وإلى اليمين للإلغاء. تعيدك ضغطة واحدة إلى الرسائل الصوتية.',
  switchToVoiceMessage: 'التبديل إلى الرسائل الصوتية',
  sendVideoMessage: 'إرسال رسالة الفيديو',
  stopAndReview: 'التوقف والمشاهدة قبل الإرسال',
  discardVideoMessage: 'حذف رسالة الفيديو',
  lowStorage: 'لا توجد مساحة كافية على هذا الهاتف. حرّر بعض المساحة وحاول مجددًا.',
  recordingInterrupted: 'توقف التسجيل. ما زال بإمكانك إرساله أو حذفه.',
  cameraUnavailable: 'تعذّر تشغيل الكاميرا. أغلق التطبيقات الأخرى التي تستخدمها وحاول مجددًا.',
};
