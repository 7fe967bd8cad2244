let codes: Uint16Array | undefined

/** The two bytes of each character. Browsers can only decode this encoding, so its table is inverted, once. */
function table() {
  if (codes) return codes
  codes = new Uint16Array(0x10000)
  const pairs = new Uint8Array(126 * 190 * 2)
  let end = 0
  for (let lead = 0x81; lead <= 0xfe; lead++) {
    for (let trail = 0x40; trail <= 0xfe; trail++) {
      if (trail === 0x7f) continue
      pairs[end++] = lead
      pairs[end++] = trail
    }
  }
  const characters = new TextDecoder('gb18030').decode(pairs)
  // Goes backwards: where two codes mean one character, the first is the usual one.
  for (let at = characters.length - 1; at >= 0; at--)
    codes[characters.charCodeAt(at)] = (pairs[at * 2] << 8) | pairs[at * 2 + 1]
  return codes
}

/** Builds the table in advance, so that no receipt has to wait for it. */
export const prepareEncoding = () => void table()

/** Encodes a text for Chinese printers. They can't read characters of four bytes, so these become a "?". */
export function encode(text: string): number[] {
  const bytes: number[] = []
  const gbCodes = table()
  for (const character of text.replaceAll('¥', '￥')) {
    const code = character.charCodeAt(0)
    if (code < 0x80) bytes.push(code)
    else if (character.length === 1 && gbCodes[code]) bytes.push(gbCodes[code] >> 8, gbCodes[code] & 0xff)
    else bytes.push(0x3f)
  }
  return bytes
}

/** Replaces control characters, which the printer would take for commands. */
// eslint-disable-next-line no-control-regex
export const printable = (text: string) => text.replace(/[\0-\x1f\x7f]+/g, ' ')
