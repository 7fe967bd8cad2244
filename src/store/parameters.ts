/**
 * The settings of the chain that the app reads, by their codes. They are all requested together, and a code that is missing
 * here doesn't compile where it is read. A few are requested by themselves and don't stand here: `DZ00001`, `DZ00010` and
 * `DZ00005` to `DZ00007`, for the money of customers.
 */
export const paraCodes = [
  // Purchasing, and consigned goods.
  'CG0007',
  'CG0008',
  'CG0011',
  'CG0012',
  'CG0015',
  'CG0018',
  'MC0005',
  // Online orders, invoices, wallets, the online mall and members.
  'DS0001',
  'DS0007',
  'DS0021',
  'EI0001',
  'FP0002',
  'Guide015',
  'Guide0151',
  'Member004',
  // Requests of the store terminal.
  'DZ00011',
  // Stock.
  'KC0004',
  'KC0011',
  'KC0022',
  'KC0023',
  'KC0025',
  'KC0042',
  'KC0043',
  'KC0059',
  'KC0062',
  'KC0072',
  'KC0080',
  'KC0083',
  // Settlement with franchisees, and wholesale.
  'SC0002',
  'Sale0002',
  'Sale0004',
  'Sale0009',
  'Sale0014',
  'Sale0025',
  'Sale0026',
  // Settings of the organisation for all its tills. Those of a shop come with the till's sign-in.
  'SD0008',
  'SD0012',
  'SD0041',
  'SD0050',
  'SD0072',
  'SD0093',
  'SD0116',
  'SD0157',
  'SD0163',
  'SD0175',
  'SD0201',
  // The same, where a shop has no value of its own.
  'SD0070',
  'SD0071',
  'SD0075',
  'SD0182',
  // Decimals, codes, batches, and who may change what.
  'SYS095',
  'Sys0001',
  'Sys0002',
  'Sys0003',
  'Sys0004',
  'Sys0005',
  'Sys0006',
  'Sys0009',
  'Sys0011',
  'Sys0025',
  'Sys0026',
  'Sys0027',
  'Sys0028',
  'Sys0035',
  'Sys0036',
  'Sys0037',
  'Sys0082',
  'Sys0084',
  'Sys0105',
  'Sys0107',
  'Sys_batchmanagement',
] as const

export type ParameterCode = (typeof paraCodes)[number]
/** The values by code. Where the chain has set none, the page's defaults apply. */
export type Parameters = Partial<Record<ParameterCode, string>>
