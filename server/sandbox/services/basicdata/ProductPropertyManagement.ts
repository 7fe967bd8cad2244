import { service } from '../../service'

export default service({ GetProductPropertys: () => ({}),
  /** The care of goods that need any. */
  GetProductPropertyAndAttachmentList: ({ input }) => ({ productAttachmentList: [1004, 1011].includes(Number(input.productID)) ? [{ fileName: '洗涤说明.txt', fileUrl: 'goods/care.txt' }] : [] }),
 })
