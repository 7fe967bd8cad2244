export type ButtonPermission = Record<string, boolean>

export interface CachedParameter {
  /** 1: one value for everybody; 2: a value for each organisation. */
  paraTypeId: 1 | 2
  paraValue: unknown
}

/** The user's rights, and the chain's settings. */
export const rights = () => ({
  buttonPermissionMap: {} as Record<string, ButtonPermission>,
  systemParaCache: {} as Record<string, CachedParameter>,
  POSButtonPermission: null as ButtonPermission | null,
  /** No page of this app reads it. */
  buyerTempFilePath: '',
  EmployeeGetAllListForSelect: [] as unknown[],
  GetCurrentUserEmployeeId: [] as unknown[],
})
