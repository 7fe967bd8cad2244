import { call, config, settings } from '@/api'
import { kept } from '@/store'
import { piecesOf, salePieces } from '../paper/pieces'
import { readSettings, type PrintTemplate } from '../paper/template'
import type { OrderPrintValue } from './printValues'

/** A QR code as a picture. If it can't be loaded, the receipt is printed without it. */
const draw = (text: string) =>
  call.get<string>('retailPort', 'SdPosConfig/GetQrCode', { str: text }, { quiet: true, timeout: 5000 }).catch(() => '')

function receiptAddress({ ouID, shopID, billCode }: OrderPrintValue, SD0015: string | number) {
  const fields = [config().base.ip, kept.USER_INFO.get()?.groupId, ouID, Number(shopID), billCode, Number(SD0015)]
  return settings.receiptPage && `${settings.receiptPage}?q=${fields.join('@@')}`
}

/** The codes that the design asks for: the receipt's number, and the link to the receipt for the customer's phone. */
export async function withQrCodes(
  item: OrderPrintValue,
  template: PrintTemplate,
  SD0015: string | number,
): Promise<OrderPrintValue> {
  const pieces = piecesOf(template, salePieces)
  const showsNumber = pieces.some(
    ({ piece, childNodes }) =>
      piece === 'headerFields' && childNodes?.some((node) => node.templateTypeCode === 'smallTicketNoEcode'),
  )
  const link = pieces.filter(({ piece }) => piece === 'receiptLink').pop()
  const { QRCode_checkBox: isOn, QRCode_text: caption } = link
    ? readSettings<{ QRCode_checkBox?: boolean; QRCode_text?: string }>(link.itemValue)
    : {}
  const address = isOn && receiptAddress(item, SD0015)
  const [smallTicketNoEcode, weixinSmallRoutineLink] = await Promise.all([
    showsNumber && item.smallTicketNo ? draw(String(item.smallTicketNo)) : '',
    address ? draw(address) : '',
  ])
  return {
    ...item,
    smallTicketNoEcode,
    weixinSmallRoutineLink,
    weixinSmallRoutineLinkText: weixinSmallRoutineLink && caption,
  }
}
