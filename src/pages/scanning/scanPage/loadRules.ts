import { systemParamsForScan } from '@/bills/questions'
import { loadCodeRules, readRules } from '@/scan'
import type { ScanRequest } from './request'

/** A count without a network uses the rules stored with its order. */
export const loadRules = async ({ isLocalDatabase, outOuId }: ScanRequest) =>
  isLocalDatabase ? readRules(systemParamsForScan.get() ?? {}) : loadCodeRules(Number(outOuId))
