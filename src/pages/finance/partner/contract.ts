/** A contract by which a company may take what a shop owes. */
export interface Contract {
  /** 1 for goods, 2 for the service. */
  type: 1 | 2
  /** 2 is signed. */
  status: number | ''
  campanyName: string
  partnerCode: string
}
