import type { PrintTemplate, PrintValues } from '@/print/paper/template'

const field = (templateTypeCode: string, templateName: string) => ({ templateTypeCode, templateName })

/** A receipt with one part of each kind, for testing all printers. The parts aren't in their order. */
export const receiptDesign: PrintTemplate = {
  templateSize: '58mm',
  basShiftPrintTemplateDtlDto: [
    { printItemId: 9, itemValue: '谢谢惠顾' },
    { printItemId: 1, itemValue: 'HEA001', childNodes: [field('shopName', '店铺')] },
    {
      printItemId: 2,
      childNodes: [field('billCode', '单号'), field('remark', '备注'), field('smallTicketNoEcode', '')],
    },
    { printItemId: 4, childNodes: [field('availableIntegral', '积分')] },
    { printItemId: 6, itemValue: 'PI001' },
    { printItemId: 7, childNodes: [{}] },
    { printItemId: 8, childNodes: [{ templateCode: 'PD001' }, { templateCode: 'PD002' }] },
    { printItemId: 10, itemValue: JSON.stringify([{ pictureUrl: 'data:image/png;base64,AD', text: '关注我们' }]) },
    { printItemId: 13, itemValue: '{}' },
  ],
}

export const sale: PrintValues = {
  billCode: 'XS1',
  shopName: '人民路店',
  remark: 0,
  smallTicketNoEcode: 'QR',
  availableIntegral: 100,
  dischargeIntegral: 20,
  qty: 2,
  payamount: 199.5,
  preferentialAmount: 0,
  actualPayamount: 199.5,
  detailList: [{ skuName: '衬衫', retailPrice: 99.75, discount: 1, qty: 2, payamount: 199.5 }],
  payList: [
    { paymentName: '美元', amount: 99.5, orgAmount: 14, symbol: '$', currencyRate: 7.1 },
    { paymentName: '现金', amount: 100, currencyRate: 1 },
  ],
  changeAmount: 0.5,
  weixinSmallRoutineLink: 'LINK',
  weixinSmallRoutineLinkText: '电子小票',
}

/** A plug-in that records each call as "Name first,second". `answers` sets what its methods return. */
export function recordingPlugin(calls: string[], answers: Record<string, (...args: never[]) => unknown> = {}) {
  return new Proxy(
    {},
    {
      get:
        (_target, method: string) =>
        (...args: unknown[]) => {
          calls.push(
            `${method} ${args
              .filter((value) => typeof value !== 'function')
              .map((value) =>
                typeof value === 'object'
                  ? JSON.stringify(value)
                  : String(value).replace(/ {2,}/g, (run) => `·${run.length}·`),
              )
              .join(',')}`,
          )
          return answers[method]?.(...(args as never[]))
        },
    },
  )
}
