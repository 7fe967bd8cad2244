/** The emojis that customers' phones write as words: "[微笑]". */
export const emojis: Record<string, string> = {
  微笑: '🙂',
  呲牙: '😁',
  大笑: '😄',
  笑哭: '😂',
  害羞: '😊',
  色: '😍',
  亲亲: '😘',
  调皮: '😜',
  得意: '😎',
  疑问: '🤔',
  惊讶: '😮',
  尴尬: '😅',
  难过: '😟',
  哭: '😢',
  大哭: '😭',
  发怒: '😠',
  睡: '😴',
  再见: '👋',
  强: '👍',
  弱: '👎',
  握手: '🤝',
  胜利: '✌️',
  抱拳: '🙏',
  OK: '👌',
  鼓掌: '👏',
  爱心: '❤️',
  玫瑰: '🌹',
  礼物: '🎁',
  蛋糕: '🎂',
  庆祝: '🎉',
  太阳: '☀️',
  月亮: '🌙',
}

/** Text in brackets that is no emoji stays as it was typed. */
export const replaceEmoji = (text: string) =>
  text.replace(/\[([^[\]]+)\]/g, (typed, name: string) => (Object.hasOwn(emojis, name) ? emojis[name] : typed))
