/** English texts of the demo retailer, by module: enough to see a change of language. */
export const english: Record<string, Record<string, string>> = {
  HomePageAPP: {
    my: 'Me',
    helpCenter: 'Help',
    notData: 'Nothing here yet',
    LanguageKeyL: 'Language',
    Save: 'Save',
    defaultSystem: 'Same as device',
    ShopKey: 'Store',
    search: 'Reports',
    AbnormalNetworkConnection: 'No connection',
    Requesttimeout: 'No answer in time, please try again',
  },
  ShopTools: { screen: 'Filter', accomplish: 'Done', edit: 'Edit', Save: 'Save', search2: 'Search' },
}
