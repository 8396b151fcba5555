// Service methods that windows reach as core methods of their own. `AppState` gets one method for each entry.

/** By service: the core's method and the service's. */
const BRIDGES = {
  'proto.apikey.v1.ApiKeyService': {
    apikeyCreateConnect: 'CreateApiKey',
    apikeyDeleteConnect: 'DeleteApiKey',
    apikeyGetConnect: 'GetApiKey',
    apikeyListConnect: 'ListApiKeys',
    apikeyRevokeConnect: 'RevokeApiKey',
    apikeyUpdateConnect: 'UpdateApiKey',
  },
  'proto.auth.v1.AuthService': {
    authConnectForgotPasswordConnect: 'ForgotPassword',
    authConnectLoginConnect: 'Login',
    authConnectLogoutConnect: 'Logout',
    authConnectOauthCallbackConnect: 'OauthCallback',
    authConnectOauthRedirectConnect: 'OauthRedirect',
    authConnectRefreshTokenConnect: 'RefreshToken',
    authConnectRegisterConnect: 'Register',
    authConnectResendVerificationConnect: 'ResendVerification',
    authConnectResetPasswordConnect: 'ResetPassword',
    authConnectVerifyEmailConnect: 'VerifyEmail',
  },
  'proto.binding.v1.BindingService': {
    bindingAcceptBindingConnect: 'AcceptBinding',
    bindingApproveScopesConnect: 'ApproveScopes',
    bindingCheckBindingConnect: 'CheckBinding',
    bindingGetBoundPodsConnect: 'GetBoundPods',
    bindingGetPendingBindingsConnect: 'GetPendingBindings',
    bindingListBindingsConnect: 'ListBindings',
    bindingRejectBindingConnect: 'RejectBinding',
    bindingRequestBindingConnect: 'RequestBinding',
    bindingRequestScopesConnect: 'RequestScopes',
    bindingUnbindConnect: 'Unbind',
  },
  'proto.channel.v1.ChannelService': {
    channelArchiveChannelConnect: 'ArchiveChannel',
    channelCreateChannelConnect: 'CreateChannel',
    channelDeleteChannelMessageConnect: 'DeleteChannelMessage',
    channelEditChannelMessageConnect: 'EditChannelMessage',
    channelGetChannelConnect: 'GetChannel',
    channelGetChannelUnreadCountsConnect: 'GetChannelUnreadCounts',
    channelGetMessageReadByConnect: 'GetMessageReadBy',
    channelListChannelMembersConnect: 'ListChannelMembers',
    channelListChannelMessagesConnect: 'ListChannelMessages',
    channelListChannelsConnect: 'ListChannels',
    channelMarkChannelReadConnect: 'MarkChannelRead',
    channelMarkChannelUnreadConnect: 'MarkChannelUnread',
    channelMuteChannelConnect: 'MuteChannel',
    channelPinChannelConnect: 'PinChannel',
    channelSendChannelMessageConnect: 'SendChannelMessage',
    channelUnarchiveChannelConnect: 'UnarchiveChannel',
    channelUpdateChannelConnect: 'UpdateChannel',
  },
  'proto.env_bundle.v1.EnvBundleService': {
    envBundleCreateEnvBundleConnect: 'CreateEnvBundle',
    envBundleDeleteEnvBundleConnect: 'DeleteEnvBundle',
    envBundleGetEnvBundleConnect: 'GetEnvBundle',
    envBundleListEnvBundlesConnect: 'ListEnvBundles',
    envBundleSetPrimaryEnvBundleConnect: 'SetPrimaryEnvBundle',
    envBundleUpdateEnvBundleConnect: 'UpdateEnvBundle',
  },
  'proto.extension.v1.SkillRegistryService': {
    extensionCreateSkillRegistryConnect: 'CreateSkillRegistry',
    extensionDeleteSkillRegistryConnect: 'DeleteSkillRegistry',
    extensionListSkillRegistriesConnect: 'ListSkillRegistries',
    extensionListSkillRegistryOverridesConnect: 'ListSkillRegistryOverrides',
    extensionSyncSkillRegistryConnect: 'SyncSkillRegistry',
    extensionTogglePlatformRegistryConnect: 'TogglePlatformRegistry',
  },
  'proto.extension.v1.RepoMcpService': {
    extensionInstallCustomMcpServerConnect: 'InstallCustomMcpServer',
    extensionInstallMcpFromMarketConnect: 'InstallMcpFromMarket',
    extensionListRepoMcpServersConnect: 'ListRepoMcpServers',
    extensionUninstallMcpServerConnect: 'UninstallMcpServer',
    extensionUpdateMcpServerConnect: 'UpdateMcpServer',
  },
  'proto.extension.v1.RepoSkillService': {
    extensionInstallSkillFromGithubConnect: 'InstallSkillFromGitHub',
    extensionInstallSkillFromMarketConnect: 'InstallSkillFromMarket',
    extensionInstallSkillFromUploadedFileConnect: 'InstallSkillFromUploadedFile',
    extensionListRepoSkillsConnect: 'ListRepoSkills',
    extensionPresignSkillUploadConnect: 'PresignSkillUpload',
    extensionUninstallSkillConnect: 'UninstallSkill',
    extensionUpdateSkillConnect: 'UpdateSkill',
  },
  'proto.extension.v1.MarketService': {
    extensionListMarketMcpServersConnect: 'ListMarketMcpServers',
    extensionListMarketSkillsConnect: 'ListMarketSkills',
  },
  'proto.invitation.v1.InvitationService': {
    invitationAcceptInvitationConnect: 'AcceptInvitation',
    invitationCreateInvitationConnect: 'CreateInvitation',
    invitationGetInvitationByTokenConnect: 'GetInvitationByToken',
    invitationListInvitationsConnect: 'ListInvitations',
    invitationListPendingInvitationsConnect: 'ListPendingInvitations',
    invitationResendInvitationConnect: 'ResendInvitation',
    invitationRevokeInvitationConnect: 'RevokeInvitation',
  },
  'proto.mesh.v1.MeshService': {
    meshBatchGetTicketPodsConnect: 'BatchGetTicketPods',
    meshCreatePodForTicketConnect: 'CreatePodForTicket',
    meshGetMeshTopologyConnect: 'GetMeshTopology',
    meshGetTicketPodsConnect: 'GetTicketPods',
  },
  'proto.promocode.v1.PromoCodeService': {
    promocodeGetRedemptionHistoryConnect: 'GetRedemptionHistory',
    promocodeRedeemPromoCodeConnect: 'RedeemPromoCode',
    promocodeValidatePromoCodeConnect: 'ValidatePromoCode',
  },
  'proto.sso.v1.SSOService': {
    ssoDiscoverConnect: 'Discover',
    ssoLdapAuthConnect: 'LdapAuth',
  },
  'proto.support_ticket.v1.SupportTicketService': {
    supportTicketAddSupportTicketMessageConnect: 'AddSupportTicketMessage',
    supportTicketAssociateAttachmentsConnect: 'AssociateAttachments',
    supportTicketCreateSupportTicketConnect: 'CreateSupportTicket',
    supportTicketGetAttachmentUrlConnect: 'GetAttachmentUrl',
    supportTicketGetSupportTicketConnect: 'GetSupportTicket',
    supportTicketListSupportTicketsConnect: 'ListSupportTickets',
    supportTicketPresignAttachmentUploadConnect: 'PresignAttachmentUpload',
  },
  'proto.ticket.v1.TicketService': {
    ticketAddAssigneeConnect: 'AddAssignee',
    ticketAddLabelConnect: 'AddLabel',
    ticketCreateLabelConnect: 'CreateLabel',
    ticketCreateTicketConnect: 'CreateTicket',
    ticketDeleteLabelConnect: 'DeleteLabel',
    ticketDeleteTicketConnect: 'DeleteTicket',
    ticketGetActiveTicketsConnect: 'GetActiveTickets',
    ticketGetBoardConnect: 'GetBoard',
    ticketGetSubTicketsConnect: 'GetSubTickets',
    ticketGetTicketConnect: 'GetTicket',
    ticketListLabelsConnect: 'ListLabels',
    ticketListTicketsConnect: 'ListTickets',
    ticketRemoveAssigneeConnect: 'RemoveAssignee',
    ticketRemoveLabelConnect: 'RemoveLabel',
    ticketUpdateLabelConnect: 'UpdateLabel',
    ticketUpdateTicketConnect: 'UpdateTicket',
    ticketUpdateTicketStatusConnect: 'UpdateTicketStatus',
  },
  'proto.ticket_relations.v1.TicketRelationsService': {
    ticketRelationsCreateCommentConnect: 'CreateComment',
    ticketRelationsCreateRelationConnect: 'CreateRelation',
    ticketRelationsDeleteCommentConnect: 'DeleteComment',
    ticketRelationsDeleteRelationConnect: 'DeleteRelation',
    ticketRelationsLinkCommitConnect: 'LinkCommit',
    ticketRelationsListCommentsConnect: 'ListComments',
    ticketRelationsListCommitsConnect: 'ListCommits',
    ticketRelationsListMergeRequestsConnect: 'ListMergeRequests',
    ticketRelationsListRelationsConnect: 'ListRelations',
    ticketRelationsUnlinkCommitConnect: 'UnlinkCommit',
    ticketRelationsUpdateCommentConnect: 'UpdateComment',
  },
  'proto.user.v1.UserService': {
    userChangePasswordConnect: 'ChangePassword',
    userDeleteIdentityConnect: 'DeleteIdentity',
    userGetMeConnect: 'GetMe',
    userListIdentitiesConnect: 'ListIdentities',
    userSearchUsersConnect: 'SearchUsers',
    userUpdateMeConnect: 'UpdateMe',
  },
} as const;

/**
 * `as const` on the table keeps each key and value as its own literal type, so this type knows the
 * exact names. Without it the methods would widen to `string`. An entry added to the table thus
 * reaches the types below with no second list to keep in step.
 */
type Bridges = typeof BRIDGES;
/**
 * A union of the inner keys of all services, such as `'apikeyListConnect' | 'ssoDiscoverConnect'`.
 * The mapped type takes the keys service by service, and the index at its end joins them. `keyof
 * Bridges[keyof Bridges]` would not do: the keys of a union are those that all its members share,
 * and the services share none. A name must be used once in the whole table, not only once in its
 * service: the union folds equal names into one, so the compiler would not tell, while
 * `CONNECT_BRIDGES` would hold two entries for it.
 */
export type BridgeName = { [Service in keyof Bridges]: keyof Bridges[Service] }[keyof Bridges];

/**
 * One entry of the table laid flat, with the service that was its outer key written into it. Only
 * `name` has a literal type. That `service` and `method` belong together is not checked by the
 * compiler; it follows from both being read from the same place in the table.
 */
export interface ConnectBridge {
  /**
   * The inner key of the table. It can't be computed from the other two fields:
   * `extensionInstallSkillFromGithubConnect` stands for `InstallSkillFromGitHub`, and four
   * services share the prefix `extension`.
   */
  readonly name: BridgeName;
  /**
   * The outer key of the table: package, version and service in one string, as `connectUrl` puts
   * it into an address. With `Discover` for a method, the path ends in
   * `/proto.sso.v1.SSOService/Discover`.
   */
  readonly service: string;
  /**
   * Case and spelling matter beyond the address, because the transport tells from this name
   * whether a call only reads. `Get` or `List` at the very start, followed by a capital, makes it
   * a read, which may be posted again after a broken connection and is not waited for by
   * `changesAnswered`. `ListTickets` is one; `SearchUsers`, `CheckBinding` and
   * `BatchGetTicketPods` are not, and count as calls that change something.
   */
  readonly method: string;
}

/**
 * Built once, when the module loads, in the order of the table. The inner `map` makes a list of
 * entries for each service, and `flatMap` joins these lists into one: `proto.sso.v1.SSOService`
 * adds two entries, the first being `ssoDiscoverConnect` with the method `Discover`.
 * `Object.entries` gives its keys as plain `string`, hence the cast; it holds because the names
 * come from the very table that `BridgeName` is derived from. A service with no methods would add
 * nothing.
 */
export const CONNECT_BRIDGES: readonly ConnectBridge[] = Object.entries(BRIDGES).flatMap(
  ([service, methods]) =>
    Object.entries(methods).map(([name, method]) => ({ name: name as BridgeName, service, method })),
);
