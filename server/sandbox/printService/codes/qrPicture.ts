import { crc32, deflateSync } from 'node:zlib'
import { qrCode } from './qr'

const margin = 4
const scale = 8

function chunk(type: string, data: Buffer) {
  const body = Buffer.concat([Buffer.from(type), data])
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(data.length)
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}

/** A QR code as a PNG in base64; nothing when the text is too long. */
export function qrPicture(text: string): string | undefined {
  const rows = qrCode(text)
  if (!rows) return undefined
  const side = (rows.length + 2 * margin) * scale
  const header = Buffer.alloc(13)
  header.writeUInt32BE(side, 0)
  header.writeUInt32BE(side, 4)
  // Eight bits of grey.
  header[8] = 8
  const lines = Array.from({ length: side }, (_row, y) =>
    Buffer.from([
      0,
      ...Array.from({ length: side }, (_column, x) =>
        rows[Math.floor(y / scale) - margin]?.[Math.floor(x / scale) - margin] ? 0 : 255,
      ),
    ]),
  )
  const signature = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10])
  return Buffer.concat([
    signature,
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(Buffer.concat(lines))),
    chunk('IEND', Buffer.alloc(0)),
  ]).toString('base64')
}
