import { systemParamsForScan } from '@/bills/questions'
import { loadCodeRules, readRules } from '@/scan'
import type { ScanRequest } from './request'

/** A count in the local database uses the rules that its order's page has stored, since it may have no network. */
export const loadRules = async ({ isLocalDatabase, outOuId }: ScanRequest) =>
  isLocalDatabase ? readRules(systemParamsForScan.get() ?? {}) : loadCodeRules(Number(outOuId))
