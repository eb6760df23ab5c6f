export const media = {
  mediaVideoTooBig: (mb: number) =>
    `यह वीडियो छोटा करने पर भी भेजने के लिए बहुत बड़ा है। सीमा ${mb} MB है: कोई छोटा वीडियो आज़माएँ।`,
  mediaVideoTooLong: (seconds: number) => `वीडियो ${seconds} सेकंड तक के हो सकते हैं। इसे अपने गैलरी ऐप में काटें, फिर दोबारा भेजें।`,
  mediaStatusVideoTooLong: (seconds: number) =>
    `स्टेटस वीडियो ${seconds} सेकंड तक के हो सकते हैं। इसे अपने गैलरी ऐप में काटें, फिर दोबारा लगाएँ।`,
  mediaFileTooBig: (mb: number) => `यह फ़ाइल भेजने के लिए बहुत बड़ी है। सीमा ${mb} MB है।`,
  mediaSkipped: (count: number) =>
    count === 1 ? '1 आइटम छोड़ दिया गया; बाकी भेजने के लिए तैयार हैं।' : `${count} आइटम छोड़ दिए गए; बाकी भेजने के लिए तैयार हैं।`,
  mediaTab: 'मीडिया',
  docsTab: 'दस्तावेज़',
  linksTab: 'लिंक',
  nothingShared: 'यहाँ अभी कुछ साझा नहीं हुआ है।',
  hdQuality: 'HD क्वालिटी',
  crop: 'काटें',
  rotate: 'घुमाएँ',
  draw: 'चित्र बनाएँ',
  addText: 'टेक्स्ट जोड़ें',
  undo: 'पहले जैसा करें',
  addCaption: 'कैप्शन जोड़ें…',
  recordVideoMessage: 'वीडियो संदेश रिकॉर्ड करें',
  holdToRecordVideo:
    'गोल वीडियो रिकॉर्ड करने के लिए दबाए रखें, भेजने के लिए छोड़ें। लॉक करने के लिए ऊपर, रद्द करने के लिए बाएँ खिसकाएँ। एक टैप से वापस वॉइस संदेश पर जाते हैं।',
  switchToVoiceMessage: 'वॉइस संदेश पर जाएँ',
  sendVideoMessage: 'वीडियो संदेश भेजें',
  stopAndReview: 'रोकें और भेजने से पहले देखें',
  discardVideoMessage: 'वीडियो संदेश मिटाएँ',
  lowStorage: 'इस फ़ोन में काफ़ी खाली जगह नहीं है। थोड़ी जगह खाली करें और फिर कोशिश करें।',
  recordingInterrupted: 'रिकॉर्डिंग रुक गई। आप इसे अब भी भेज या मिटा सकते हैं।',
  cameraUnavailable: 'कैमरा शुरू नहीं हो सका। उसे इस्तेमाल कर रहे दूसरे ऐप बंद करें और फिर कोशिश करें।',
};
