/** Lists what can be chosen in the master data: for the `page` of a request. */
export const selectPage = '/pages/BasicData/BasicMoudle/Base/select'
