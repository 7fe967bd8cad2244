import { call, ReportedError, ServerError } from '@/api'
import { isDownloaded, shortPatience } from '@/localdb'
import { device } from '@/platform'
import type { CodeRules } from '@/scan'
import { findBatchOnDevice, findOnDevice, keepOnDevice } from './deviceGoods'
import type { Sku } from './lines'
import { Refusal } from './refusal'
import type { ScanRequest } from './request'

/** The longest wait for an answer (ms): somebody with a scanner is waiting for the sound. */
const patience = 15_000

interface Batch {
  productionDate?: string
  validDays?: number
}

/** The day on which goods of this age expire. */
function expiry({ productionDate, validDays }: Batch) {
  const made = Date.parse(productionDate ?? '')
  return Number.isNaN(made) ? '' : new Date(made + Number(validDays ?? 0) * 86_400_000).toISOString()
}

/** Finds the goods behind a code: on the device, at the server, or both. Each code is asked for once. */
export function useGoods(request: ScanRequest, rules: () => Promise<CodeRules>, isOnline: () => boolean) {
  const answersByCode = new Map<string, Sku | Error>()
  const batches = new Map<string, Batch>()

  async function askServer(code: string, timeout = patience): Promise<Sku> {
    const { inventoryStatus, outOuId, inOuId, saleModeIds, ignoreStatus, stockId, supplierId, isLocalDatabase } =
      request
    const { propertyIds } = await rules()
    try {
      const sku = await call.post<Sku | null>(
        'basicPort',
        'SkuManagement/ScanCode',
        {
          inventoryStatus,
          outOuId,
          inOuId,
          saleModeIds,
          skuCode: code,
          qty: 1,
          remark: '',
          ignoreStatus,
          propertyIds,
          ...(stockId && { stockId }),
          ...(supplierId && { supplierId }),
        },
        { quiet: true, timeout },
      )
      if (!sku?.skuId) throw new Refusal('productLanage1', '条码或唯一码: {0}不存在', code)
      if (isLocalDatabase) void keepOnDevice(sku, request)
      return { ...sku, productionDate: sku.productionDate ?? '', expirationDate: sku.expirationDate ?? '' }
    } catch (error) {
      // Only a clear refusal is worth remembering.
      if (error instanceof Refusal || (error instanceof ServerError && error.outcome === 'refused'))
        answersByCode.set(code, error)
      throw error
    }
  }

  async function onDevice(code: string) {
    const { sku, barcode } = await findOnDevice(code, await rules(), request)
    if (sku) return sku
    if (!isOnline() && !(await isDownloaded('product')))
      throw new Refusal('noGoodsOnDevice', '请联网后再扫，或先下载商品资料')
    throw new Refusal('productLanage1', '条码或唯一码: {0}不存在', barcode)
  }

  /** A second device in a count may know none of the goods yet: where there is a network, an unknown code is asked for. */
  async function onDeviceOrNetwork(code: string) {
    try {
      return await onDevice(code)
    } catch (error) {
      if (!(error instanceof Refusal) || !device.online) throw error
      return askServer(code, shortPatience).catch((later: unknown) => {
        throw later instanceof ReportedError
          ? new Refusal('notHereNoAnswer', '本机没有此商品，网络没有响应，请再扫一次')
          : later
      })
    }
  }

  /** If only the server knows the goods' properties it is asked first, and the device if there is no answer. */
  async function look(code: string) {
    if (!request.isLocalDatabase) return askServer(code)
    if (!isOnline()) return onDeviceOrNetwork(code)
    const [askFirst, askSecond] = (await rules()).propertyIds.length ? [askServer, onDevice] : [onDevice, askServer]
    try {
      return await askFirst(code)
    } catch (error) {
      const mayAskOn = askFirst === onDevice ? error instanceof Refusal : error instanceof ReportedError
      if (!mayAskOn) throw error
      return askSecond(code)
    }
  }

  async function findBatch(skuId: number, batchNo: string) {
    const stored = request.isLocalDatabase ? await findBatchOnDevice(skuId, batchNo, request) : undefined
    // The batch may have been created since the goods were downloaded.
    if (stored || !device.online) return stored
    const question = { skuId, batchNo, stockId: request.batchConfig?.stockId }
    return call.get<Batch | null>('inventoryPort', 'CodeToSkuService/GetBatchNo', question, {
      quiet: true,
      timeout: isOnline() ? patience : shortPatience,
    })
  }

  return {
    async find(code: string): Promise<Sku> {
      const knownAnswer = answersByCode.get(code)
      if (knownAnswer instanceof Error) throw knownAnswer
      return knownAnswer ?? look(code)
    },
    /** Called when the bill has taken a piece: its next scan needs no request. */
    remember: (code: string, sku: Sku) => void answersByCode.set(code, sku),
    /** With a connection, the server may know what the device didn't. */
    forgetRefusals() {
      for (const [code, answer] of answersByCode) if (answer instanceof Error) answersByCode.delete(code)
    },

    /** The SKU with the dates of its batch; nothing when the warehouse has no such batch. */
    async withBatch(sku: Sku): Promise<Sku | undefined> {
      const { skuId, batchNo = '' } = sku
      const name = `${skuId}/${batchNo}`
      const batch = batches.get(name) ?? (await findBatch(skuId, batchNo))
      if (batch) batches.set(name, batch)
      if (!batch) return undefined
      // Some services only say that it exists: its dates have come with the code.
      return batch.productionDate
        ? { ...sku, productionDate: batch.productionDate, expirationDate: expiry(batch) }
        : sku
    },
  }
}
